import { existsSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'

/** Where a component tag is found by its prefix. */
export const folders = {
  d: 'src/corvex-ui/components',
  b: 'src/components/kolt-form',
  kolt: 'src/components',
  portal: 'src/components/portal',
  m: 'src/components/mall',
}

/** Second names of a component. */
const also = { 'a-icon': 'd-icon', 't-icon': 'd-icon' }

const pascal = (tag) => tag.replace(/(^|-)(\w)/g, (_, dash, letter) => letter.toUpperCase())
const kebab = (name) => name.replace(/\B([A-Z])/g, '-$1').toLowerCase()

/** The file of `DTag`, `KoltPage` …, or nothing when no such component exists. */
export function findComponent(name) {
  const tag = also[kebab(name)] ?? kebab(name)
  const folder = folders[tag.split('-')[0]]
  const file = `${folder}/${tag}/${tag}.vue`
  return folder && existsSync(file) ? file : undefined
}

/** Folder names of the control kit's components. */
export function vantComponents() {
  const folder = 'node_modules/vant/es'
  return readdirSync(folder)
    .filter((name) => existsSync(`${folder}/${name}/style/index.mjs`) && existsSync(`${folder}/${name}/index.d.ts`))
    .filter((name) => readFileSync(`${folder}/${name}/index.d.ts`, 'utf8').includes(`export declare const ${pascal(name)}:`))
}

/**
 * Where `VanButton` … comes from: its own folder, since the kit's index would tie all of them to every page.
 * With it comes what src/corvex-ui/vant adds to the member or to its parts.
 */
export function findVant(name) {
  const folder = name.startsWith('Van') && `vant/es/${kebab(name.slice(3))}`
  if (!folder || !existsSync(`node_modules/${folder}/style`)) return undefined
  const parts = readFileSync(`node_modules/${folder}/style/index.mjs`, 'utf8')
  const isPart = (part) => folder === `vant/es/${part}` || parts.includes(`"../../${part}/index.css"`)
  const ours = readdirSync('src/corvex-ui/vant').flatMap((file) => (file.endsWith('.ts') && isPart(file.slice(0, -3)) ? [file] : []))
  return { from: folder, sideEffects: [`${folder}/style/index`, ...ours.map((file) => `@/corvex-ui/vant/${file}`)] }
}

/** Tells the type checker which tags exist, so that a misspelt one is found. */
export function writeComponentTypes() {
  const own = Object.entries(folders).flatMap(([prefix, folder]) =>
    (existsSync(folder) ? readdirSync(folder) : [])
      .filter((tag) => tag.startsWith(`${prefix}-`) && existsSync(`${folder}/${tag}/${tag}.vue`))
      .map((tag) => `    ${pascal(tag)}: (typeof import('./${folder}/${tag}/${tag}.vue'))['default']`),
  )
  const second = Object.keys(also).map((tag) => `    ${pascal(tag)}: (typeof import('./${findComponent(pascal(tag))}'))['default']`)
  const vant = vantComponents().map((name) => `    Van${pascal(name)}: (typeof import('vant/es'))['${pascal(name)}']`)
  const text = `// Written by tools/components.mjs\nexport {}\n\ndeclare module 'vue' {\n  export interface GlobalComponents {\n${[...own, ...second, ...vant].join('\n')}\n  }\n}\n`
  if (!existsSync('components.d.ts') || readFileSync('components.d.ts', 'utf8') !== text) writeFileSync('components.d.ts', text)
}
