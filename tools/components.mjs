import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'

/** The folders of components, by tag prefix. */
export const folders = {
  d: 'src/corvex-ui/components',
  b: 'src/components/kolt-form',
  kolt: 'src/components',
  portal: 'src/components/portal',
  m: 'src/components/mall',
}

/** Other names of a component. */
const aliases = { 'a-icon': 'd-icon', 't-icon': 'd-icon' }

const pascal = (tag) => tag.replace(/(^|-)(\w)/g, (_, dash, letter) => letter.toUpperCase())
const kebab = (name) => name.replace(/\B([A-Z])/g, '-$1').toLowerCase()

/** The file of `DTag`, `KoltPage` …; `undefined` if there is no such component. */
export function findComponent(name) {
  const tag = aliases[kebab(name)] ?? kebab(name)
  const folder = folders[tag.split('-')[0]]
  const file = `${folder}/${tag}/${tag}.vue`
  return folder && existsSync(file) ? file : undefined
}

/** Folder names of Vant's components. */
export function vantComponents() {
  const folder = 'node_modules/vant/es'
  return readdirSync(folder)
    .filter((name) => existsSync(`${folder}/${name}/style/index.mjs`) && existsSync(`${folder}/${name}/index.d.ts`))
    .filter((name) => readFileSync(`${folder}/${name}/index.d.ts`, 'utf8').includes(`export declare const ${pascal(name)}:`))
}

/**
 * The import of `VanButton` …: its own folder, as Vant's index would load all components on every page. Includes what src/corvex-ui/vant
 * adds to the component or its parts.
 */
export function findVant(name) {
  const folder = name.startsWith('Van') && `vant/es/${kebab(name.slice(3))}`
  if (!folder || !existsSync(`node_modules/${folder}/style`)) return undefined
  const styleImports = readFileSync(`node_modules/${folder}/style/index.mjs`, 'utf8')
  const isIncluded = (part) => folder === `vant/es/${part}` || styleImports.includes(`"../../${part}/index.css"`)
  const additions = readdirSync('src/corvex-ui/vant').flatMap((file) =>
    file.endsWith('.ts') && isIncluded(file.slice(0, -3)) ? [file] : [],
  )
  return { from: folder, sideEffects: [`${folder}/style/index`, ...additions.map((file) => `@/corvex-ui/vant/${file}`)] }
}

/** Lists the existing tags for the type checker, so that it finds misspelt ones. */
export function writeComponentTypes() {
  const own = Object.entries(folders).flatMap(([prefix, folder]) =>
    (existsSync(folder) ? readdirSync(folder) : [])
      .filter((tag) => tag.startsWith(`${prefix}-`) && existsSync(`${folder}/${tag}/${tag}.vue`))
      .map((tag) => `    ${pascal(tag)}: (typeof import('./${folder}/${tag}/${tag}.vue'))['default']`),
  )
  const aliasTypes = Object.keys(aliases).map((tag) => `    ${pascal(tag)}: (typeof import('./${findComponent(pascal(tag))}'))['default']`)
  const vant = vantComponents().map((name) => `    Van${pascal(name)}: (typeof import('vant/es'))['${pascal(name)}']`)
  const text = `// Written by tools/components.mjs\nexport {}\n\ndeclare module 'vue' {\n  export interface GlobalComponents {\n${[...own, ...aliasTypes, ...vant].join('\n')}\n  }\n}\n`
  if (!existsSync('components.d.ts') || readFileSync('components.d.ts', 'utf8') !== text) writeFileSync('components.d.ts', text)
}
