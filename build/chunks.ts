import { dirname } from 'node:path'
import { normalizePath } from 'vite'

const root = normalizePath(dirname(import.meta.dirname))

interface Graph {
  getModuleInfo(id: string): { importedIds: readonly string[] } | null
}

/** The file and all modules that it imports, also indirectly. */
function dependenciesOf(graph: Graph, file: string): Set<string> {
  const ids = new Set([`${root}/${file}`])
  for (const id of ids) graph.getModuleInfo(id)?.importedIds.forEach((it) => ids.add(it))
  return ids
}

/**
 * A chunk of these files with all that they import, or only of what they have in common. Many small chunks load slowly and compress badly.
 */
function chunkGroup(name: string, priority: number, files: string[], isIntersection = false) {
  let ids: Set<string> | undefined
  const find = (graph: Graph) => {
    const dependencySets = files.map((file) => dependenciesOf(graph, file))
    return (ids = new Set(
      dependencySets.flatMap((one) => [...one]).filter((id) => !isIntersection || dependencySets.every((one) => one.has(id))),
    ))
  }
  return {
    priority,
    debugName: name,
    name: (id: string, graph: Graph) => ((ids ?? find(graph)).has(id) && !id.includes('/static/html/') ? name : null),
  }
}

const homePage = 'src/pages/bcenterbiz/index/index/index.vue'
const marketPage = 'src/pages/market/index/index.vue'

export const chunkGroups = [
  // Also used by local pages, which run without the app.
  chunkGroup('ground', 4, [
    'static/html/androidPrivacy.html',
    'static/html/local-page/table/index.html',
    'static/html/local-page/work-process/index.html',
  ]),
  // The database is needed before the first page appears, and the two files below in chats: in `common`, they would load all of it.
  chunkGroup('start', 3, ['src/main.ts', 'src/pages/guide/judge.vue', 'src/pages/guide/guide.vue', 'src/shell/database.ts']),
  chunkGroup('chat', 2.9, ['src/shell/picked-files.ts', 'src/shell/socket.ts']),
  chunkGroup('tabs', 2.5, [homePage, marketPage], true),
  chunkGroup('lists', 2.2, [
    'src/components/kolt-paging/kolt-paging.vue',
    'src/components/kolt-paging/paged-list.ts',
    'src/components/kolt-loadable/loadable.ts',
    'node_modules/vant/es/skeleton/index.mjs',
  ]),
  chunkGroup('home', 2, [homePage]),
  chunkGroup('market', 2, [marketPage]),
  { name: 'common', priority: 1, minShareCount: 10 },
]

/** Named by their path, as half of the pages are called "index". */
export const chunkFileNames = ({ name, facadeModuleId }: { name: string; facadeModuleId?: string | null }): string => {
  const page = facadeModuleId?.match(/\/src\/pages\/(.+)\.vue$/)?.[1]
  return `assets/${page?.replaceAll('/', '-') ?? name.replace('_virtual_', '')}-[hash].js`
}
