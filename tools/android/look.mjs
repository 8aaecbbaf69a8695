import { writeFileSync } from 'node:fs'
import { runnerImport } from 'vite'

const resources = 'android/app/src/main/res'
const head = '<?xml version="1.0" encoding="utf-8"?>\n'

const names = {
  fill: 'fillColor',
  stroke: 'strokeColor',
  'stroke-width': 'strokeWidth',
  'stroke-linecap': 'strokeLineCap',
  'stroke-linejoin': 'strokeLineJoin',
}

const circle = ({ cx, cy, r }) => `M${cx - r} ${cy}a${r} ${r} 0 1 0 ${2 * r} 0a${r} ${r} 0 1 0 ${-2 * r} 0Z`

/** The shapes of an SVG in Android's format. */
export function vectorPaths(svg) {
  return [...svg.matchAll(/<(\w+)([^>]*)>/g)].map(([, tag, text]) => {
    const { d, opacity, ...shape } = Object.fromEntries([...text.matchAll(/([\w-]+)="([^"]*)"/g)].map(([, name, value]) => [name, value]))
    if (tag !== 'path' && tag !== 'circle') throw new Error(`Android icons don't support <${tag}>`)
    const attributes = { pathData: d ?? circle(shape) }
    for (const [name, value] of Object.entries(shape)) if (names[name] && value !== 'none') attributes[names[name]] = value
    if (opacity) Object.assign(attributes, { fillAlpha: opacity, strokeAlpha: opacity })
    return `<path ${Object.entries(attributes)
      .map(([name, value]) => `android:${name}="${value}"`)
      .join(' ')} />`
  })
}

/** Writes the edition's colours and logo, from which the project makes the icon and the splash screen. */
export async function writeLook(edition) {
  const { module } = await runnerImport('./build/pictures.ts')
  const draw = (template) => module.draw(template, edition)
  // Launchers crop the icon: only 72 of its 108 units are always visible. The logo's 256 units fill these.
  const mark = `${head}<vector xmlns:android="http://schemas.android.com/apk/res/android"
    android:width="108dp" android:height="108dp" android:viewportWidth="384" android:viewportHeight="384">
    <group android:translateX="64" android:translateY="64">
        ${vectorPaths(draw('{mark}')).join('\n        ')}
    </group>
</vector>
`
  const colours = `${head}<resources>
    <color name="primary">${draw('{primary}')}</color>
    <color name="primary_dark">${draw('{primary -28}')}</color>
</resources>
`
  writeFileSync(`${resources}/drawable/mark.xml`, mark)
  writeFileSync(`${resources}/values/edition.xml`, colours)
}
