import { dirname } from 'node:path'

const root = dirname(import.meta.dirname)

interface Graph {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null
}

/** One piece of code for everything that these files need. Many small ones arrive late and pack badly. */
function piece(name: string, priority: number, files: string[]) {
  let ids: Set<string> | undefined
  const find = (graph: Graph) => {
    ids = new Set(files.map((file) => `${root}/${file}`))
    for (const id of ids) graph.getModuleInfo(id)?.importedIds.forEach((it) => ids!.add(it))
    return ids
  }
  return {
    priority,
    debugName: name,
    name: (id: string, graph: Graph) => ((ids ?? find(graph)).has(id) && !id.includes('/static/html/') ? name : null),
  }
}

export const pieces = [
  // Also used by pages that run without the app.
  piece('ground', 4, [
    'static/html/androidPrivacy.html',
    'static/html/local-page/table/index.html',
    'static/html/local-page/work-process/index.html',
  ]),
  piece('start', 3, ['src/main.ts', 'src/pages/guide/judge.vue', 'src/pages/guide/guide.vue']),
  piece('home', 2, ['src/pages/bcenterbiz/index/index/index.vue']),
  { name: 'common', priority: 1, minShareCount: 10 },
]

/** Half of the pages are called "index": their code is named by their path. */
export const chunkFileNames = ({ name, facadeModuleId }: { name: string; facadeModuleId?: string | null }): string => {
  const page = facadeModuleId?.match(/\/src\/pages\/(.+)\.vue$/)?.[1]
  return `assets/${page?.replaceAll('/', '-') ?? name}-[hash].js`
}
