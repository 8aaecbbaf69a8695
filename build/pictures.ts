import { existsSync, readdirSync, readFileSync } from 'node:fs'
import { normalizePath, type Plugin } from 'vite'
import { themes, type ThemeName, type ThemePalette } from '../src/utils/palettes.ts'
import { iconPath } from './icons.ts'

const folder = 'src/static/img'

const read = (file: string) => readFileSync(`${folder}/${file}`, 'utf8')

function paletteOf(edition: string): ThemePalette {
  const theme = readFileSync(`src/edition/${edition}.ts`, 'utf8').match(/THEME: '([\w-]+)'/)?.[1]
  return themes[(theme as ThemeName) ?? 'default']
}

/** `share` in percent: above 0, of the colour in a mix with white; below 0, of black in a mix with the colour. */
function shade(colour: string, share: number): string {
  const ratio = Math.abs(share) / 100
  return colour.replace(/[0-9a-f]{2}/gi, (hexPair) => {
    const value = parseInt(hexPair, 16)
    return Math.round(share > 0 ? 255 + (value - 255) * ratio : value * (1 - ratio))
      .toString(16)
      .padStart(2, '0')
  })
}

/**
 * A picture in the colours of an edition. Placeholders in a template:
 * `{primary}` a colour of the palette, `{primary 20}` a tint and `{primary -20}` a shade of it,
 * `{icon truck}` the path of an icon in a view box of 256 × 256, `{part sky}` the content of parts/sky.svg,
 * `{mark}` the edition's logo.
 */
export function draw(template: string, edition: string): string {
  const palette: Record<string, string> = paletteOf(edition)
  const fillPlaceholders = (text: string): string =>
    text.replace(/\{(\w+)(?: ([\w-]+))?\}/g, (_, name: string, detail = '') => {
      if (name === 'part') return fillPlaceholders(read(`parts/${detail}.svg`))
      if (name === 'mark') return fillPlaceholders(read(`parts/mark-${edition}.svg`))
      if (name === 'icon') return iconPath(detail)
      if (!palette[name]) throw new Error(`pictures: no colour has the name ${name}`)
      return detail ? shade(palette[name], Number(detail)) : palette[name]
    })
  return fillPlaceholders(template).replace(/viewBox="0 0 (\S+) (\S+)"/, 'width="$1" height="$2" $&')
}

/** The files of all pictures. */
export const templates = (): string[] =>
  readdirSync(folder, { recursive: true, encoding: 'utf8' })
    .map(normalizePath)
    .filter((file) => file.endsWith('.svg') && !file.startsWith('parts/'))

/** An edition's own pictures are served at `/static/img/<edition>/`, the others at `/static/img/`. */
export const pictures = (edition: string): Plugin => ({
  name: 'pictures',
  /** The logo is part of the HTML, so that it appears before any other file has loaded. */
  transformIndexHtml: (page) => ({
    html: page.replace('%LOGO%', `data:image/svg+xml,${encodeURIComponent(draw(read('edition/logo.svg'), edition))}`),
    tags: [{ tag: 'link', attrs: { rel: 'icon', href: `/static/img/${edition}/logo.svg` } }],
  }),
  configureServer(server) {
    server.middlewares.use('/static/img/', (request, response, next) => {
      const [, firstSegment = '', remainingPath] = request.url?.split('?')[0]?.match(/^\/(?:([\w-]+)\/)?([\w/-]+\.svg)$/) ?? []
      const isEdition = existsSync(`src/edition/${firstSegment}.ts`)
      const file = isEdition ? `edition/${remainingPath}` : [firstSegment, remainingPath].filter(Boolean).join('/')
      if (!remainingPath || !existsSync(`${folder}/${file}`)) return next()
      response.setHeader('Content-Type', 'image/svg+xml')
      response.setHeader('Cache-Control', 'no-cache')
      response.end(draw(read(file), isEdition ? firstSegment : edition))
    })
  },
  generateBundle() {
    for (const file of templates()) {
      const fileName = `static/img/${file.replace(/^edition\//, `${edition}/`)}`
      this.emitFile({ type: 'asset', fileName, source: draw(read(file), edition).replace(/\n\s*/g, ' ') })
    }
  },
})
