import { existsSync, readdirSync, readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

const source = `${import.meta.dirname}/../src`
const tables = `${source}/routes/areas`

const pathsOf = () =>
  readdirSync(tables).flatMap((table) =>
    Array.from(readFileSync(`${tables}/${table}`, 'utf8').matchAll(/\bpath: '(.+?)'/g), ([, path]) => path!),
  )

/**
 * `virtual:pages`: the files that the route tables name. No other component beside the pages becomes a piece of code of its own.
 * `virtual:closed-pages`: the paths that have no file yet. The app knows these from its start, and the names of all files a little later.
 */
export const pages = (): Plugin => ({
  name: 'pages',
  resolveId: (id) => (/^virtual:(closed-)?pages$/.test(id) ? `\0${id}` : undefined),
  load(id) {
    if (!/^\0virtual:(closed-)?pages$/.test(id)) return
    for (const table of readdirSync(tables)) this.addWatchFile(`${tables}/${table}`)
    const paths = pathsOf()
    if (id === '\0virtual:pages') return `export default import.meta.glob(${JSON.stringify(paths.map((path) => `/src${path}.vue`))})`
    return `export default ${JSON.stringify(paths.filter((path) => !existsSync(`${source}${path}.vue`)))}`
  },
  configureServer({ watcher, moduleGraph, reloadModule }) {
    const update = (file: string) => {
      const closed = moduleGraph.getModuleById('\0virtual:closed-pages')
      if (closed && pathsOf().some((path) => file.endsWith(`/src${path}.vue`))) void reloadModule(closed)
    }
    watcher.on('add', update).on('unlink', update)
  },
})
