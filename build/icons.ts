/*
 * Serves two virtual modules that hold icon paths, and gives single paths to other build code
 * through `iconPath`. A drawing is looked up in `ownIcons` first, then in the installed icon set.
 * The glyphs named in `first` go into the module `first` and all others into `rest`, so that no
 * drawing is in both.
 */
import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'
import { first, glyphs } from '../src/icons/glyphs.ts'

const prefix = 'virtual:icons/'
const page =
  'M213.66 82.34l-56-56A8 8 0 0 0 152 24H56a16 16 0 0 0-16 16v176a16 16 0 0 0 16 16h144a16 16 0 0 0 16-16V88a8 8 0 0 0-2.34-5.66M160 51.31L188.69 80H160ZM200 216H56V40h88v48a8 8 0 0 0 8 8h48Z'

/** Icons that the icon set lacks, in its style. */
const ownIcons: Record<string, string> = {
  'own-file-check': `${page}m-36.3-77.7a8 8 0 0 1 0 11.4l-42 42a8 8 0 0 1-11.4 0l-18-18a8 8 0 0 1 11.4-11.4L116 174.7l36.3-36.4a8 8 0 0 1 11.4 0`,
  'own-file-clock': `${page}m-36-48a8 8 0 0 1-8 8h-32a8 8 0 0 1-8-8v-36a8 8 0 0 1 16 0v28h24a8 8 0 0 1 8 8`,
}

let iconSet: Record<string, { body: string }> | undefined

/** The path of an icon, in a view box of 256 × 256. */
export function iconPath(drawing: string): string {
  // Parsed on the first call and kept for later ones. The path is relative, so the build must run
  // in the project's root folder.
  iconSet ??= JSON.parse(readFileSync('node_modules/@iconify-json/ph/icons.json', 'utf8')).icons as Record<string, { body: string }>
  const found = ownIcons[drawing] ?? iconSet[drawing]?.body.match(/ d="([^"]+)"/)?.[1]
  if (!found) throw new Error(`icons: no drawing has the name ${drawing}`)
  // Cuts the decimals after the first one without rounding, which shortens the output: 213.66
  // becomes 213.6.
  return found.replace(/(\.\d)\d+/g, '$1')
}

/** `virtual:icons/first` and `virtual:icons/rest`: lists of [names, path], one entry per icon. */
export const icons = (): Plugin => ({
  name: 'icons',
  resolveId: (id) => (id.startsWith(prefix) ? `\0${id}` : undefined),
  load(id) {
    if (!id.startsWith(`\0${prefix}`)) return
    // An entry of `first` may hold several names separated by spaces; joining and splitting gives
    // single names.
    const firstDrawings = new Set(first.join(' ').split(' '))
    const selectedGlyphs = Object.entries(glyphs).filter(([drawing]) => firstDrawings.has(drawing) === id.endsWith('first'))
    return `export default ${JSON.stringify(selectedGlyphs.map(([drawing, names]) => [names, iconPath(drawing)]))}`
  },
})
