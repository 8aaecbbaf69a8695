import { readdirSync, readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

const tables = `${import.meta.dirname}/../src/routes/areas`

/** `virtual:pages`: the files named in the route tables. Other components beside the pages don't become chunks. */
export const pages = (): Plugin => ({
  name: 'pages',
  resolveId: (id) => (id === 'virtual:pages' ? `\0${id}` : undefined),
  load(id) {
    if (id !== '\0virtual:pages') return
    const files = readdirSync(tables).flatMap((table) => {
      this.addWatchFile(`${tables}/${table}`)
      return Array.from(readFileSync(`${tables}/${table}`, 'utf8').matchAll(/\bpath: '(.+?)'/g), ([, path]) => `/src${path}.vue`)
    })
    return `export default import.meta.glob(${JSON.stringify(files)})`
  },
})
