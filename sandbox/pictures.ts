/*
 * Draws the sandbox's pictures as SVG from nothing but their id. `picture` packs the kind, the
 * icon and the text into an id; `drawPicture` unpacks it, looks up the kind in `drawings` and
 * wraps the markup in an `svg` element of the right size. Nothing is stored or random: colours,
 * backgrounds and faces are derived from the text, so an id gives the same picture each time.
 */
import { icons } from '@iconify-json/ph'
import { create } from 'qrcode'
import { drawFirm, drawService, type Colours } from './illustrations'

/** A kind of picture; `icon` is the name of a duotone icon of Phosphor ("buildings", "package", "truck" …). */
interface Drawing {
  /**
   * Also the `viewBox`, so the coordinates in `draw` are in these units.
   */
  width: number
  height: number
  /**
   * Returns the content without the outer `svg` element. The text arrives as it was given to
   * `picture`, so a drawing that shows it must escape it.
   */
  draw: (icon: string, text: string, colours: Colours) => string
}
/**
 * The position decides the use: 0 and 1 are the start and end of gradients, 2 is a pale
 * background, 3 a dark tone for lettering, shadows and details.
 */
const palettes: Colours[] = [
  ['#3d8bfd', '#1f5fe0', '#eaf2ff', '#1c4fb8'],
  ['#22b8a6', '#0f8f86', '#e5f7f4', '#0c6f68'],
  ['#f59e42', '#ea7317', '#fff3e6', '#a84f0a'],
  ['#8b7bf3', '#5f4ddb', '#f0eefe', '#4636b0'],
  ['#4cbf74', '#249a52', '#e8f7ee', '#1a7440'],
  ['#f2708a', '#d9456a', '#fdecf0', '#a52a4b'],
  ['#4fb3e8', '#2387c9', '#e7f5fd', '#17659a'],
  ['#7a8ca5', '#52657f', '#eef1f5', '#3c4c62'],
]

const font = `font-family="PingFang SC,Noto Sans CJK SC,Source Han Sans SC,Microsoft YaHei,sans-serif"`
/**
 * Replaces in a single pass, so the "&" of a new entity isn't escaped again: "A&B" becomes
 * "A&#38;B".
 */
const escape = (text: string) => text.replace(/[&<>"]/g, (char) => `&#${char.charCodeAt(0)};`)

/**
 * A nested `svg` scales the icon's 256 units to `size`, and `color` reaches the shapes that use
 * `currentColor`. An unknown icon leaves an empty space instead of failing. `more` takes further
 * attributes, such as an opacity.
 */
const symbol = (name: string, x: number, y: number, size: number, colour: string, more = '') =>
  `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 256 256" color="${colour}" ${more}>${icons.icons[`${name}-duotone`]?.body ?? ''}</svg>`

/**
 * Runs from the top left to the bottom right corner. The drawings refer to it as `url(#g)`, so the
 * default id must stay the same as there.
 */
const gradient = ([from, to]: Colours, id = 'g') =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient>`

/** Background shapes, so that the pictures in a list don't all look the same. */
const backgrounds = [
  '<circle cx="650" cy="120" r="230"/><circle cx="650" cy="120" r="150"/><circle cx="90" cy="560" r="170"/>',
  '<path d="M0 420 Q200 330 400 410 T800 380 V600 H0Z"/><path d="M0 500 Q220 420 420 490 T800 460 V600 H0Z"/><circle cx="130" cy="110" r="70"/>',
  '<rect x="560" y="-80" width="320" height="320" rx="60" transform="rotate(24 720 80)"/><rect x="-110" y="360" width="300" height="300" rx="60" transform="rotate(24 40 510)"/>',
  '<path d="M-40 600 L260 0 H390 L90 600Z"/><path d="M470 600 L770 0 H840 V120 L600 600Z"/>',
]
/**
 * A text of 6 characters gets the third background, as 6 % 4 is 2. The shapes are laid out for 800
 * × 600.
 */
const backgroundFor = (text: string) => backgrounds[text.length % backgrounds.length]!

/**
 * `satisfies` checks the entries but keeps their keys, so `picture` accepts only kinds that exist
 * here.
 */
const drawings = {
  /** The logo of a company, the icon of an app. */
  logo: {
    width: 240,
    height: 240,
    // The text isn't shown but still selects the colours. The icon is centred: 54 + 132 + 54 =
    // 240.
    draw: (icon, _, colours) =>
      `<defs>${gradient(colours)}</defs><rect width="240" height="240" fill="url(#g)"/>${symbol(icon, 54, 54, 132, '#fff')}`,
  },
  /** A person: the last two characters of the name. */
  avatar: {
    width: 240,
    height: 240,
    // A name of three characters shows the last two, a shorter one all of it. `y` is the baseline
    // of the text, hence below the middle.
    draw: (_, text, colours) =>
      `<defs>${gradient(colours)}</defs><rect width="240" height="240" fill="url(#g)"/><text x="120" y="148" font-size="84" font-weight="500" fill="#fff" text-anchor="middle" ${font}>${escape(text.slice(-2))}</text>`,
  },
  /** A portrait photo of a person with "long" or "short" hair. */
  portrait: {
    width: 480,
    height: 620,
    // The icon part of the id carries the hair here. The text needs at least two characters,
    // because the second one selects the hair colour.
    draw: (hair, text, colours) => {
      const skin = ['#f6d3bd', '#f1c7ab', '#f8dcc8'][text.length % 3]
      // Grey hair occurs only with "short". For the text "AB", 65 % 4 is 1, so it isn't grey, and
      // 66 is even, which selects the first dark colour.
      const dark = hair === 'short' && text.charCodeAt(0) % 4 === 0 ? '#8d93a1' : ['#2c313d', '#4a3330'][text.charCodeAt(1) % 2]
      // Uses the same character as the hair colour, so glasses come with an odd code: never for
      // "AB".
      const glasses =
        text.charCodeAt(1) % 2
          ? `<g fill="none" stroke="${colours[3]}" stroke-width="5"><circle cx="204" cy="290" r="27"/><circle cx="276" cy="290" r="27"/><path d="M231 286q9-7 18 0"/></g>`
          : ''
      // SVG paints in the order of the markup, so the layers go from back to front: long hair
      // behind the shoulders, clothes, neck, face, the hair over the forehead, eyes, mouth and
      // glasses.
      return `<defs><radialGradient id="l" cx=".5" cy=".38" r=".8"><stop stop-color="#fff"/><stop offset="1" stop-color="${colours[0]}" stop-opacity=".42"/></radialGradient></defs>
      <rect width="480" height="620" fill="#fff"/><rect width="480" height="620" fill="url(#l)"/>
      ${hair === 'long' ? `<path d="M134 300C118 130 362 130 346 300L366 452C330 486 150 486 114 452Z" fill="${dark}"/>` : ''}
      <path d="M26 620C34 500 104 462 190 442H290C376 462 446 500 454 620Z" fill="${colours[1]}"/>
      <path d="M178 444L240 560 302 444 286 424H194Z" fill="#fff"/>${hair === 'long' ? '' : `<path d="M229 480H251L262 574 240 606 218 574Z" fill="${colours[3]}"/>`}
      <path d="M204 360H276V436C276 474 204 474 204 436Z" fill="${skin}"/><path d="M204 384Q240 420 276 384V404Q240 440 204 404Z" fill="#000" opacity=".07"/>
      <ellipse cx="240" cy="286" rx="84" ry="104" fill="${skin}"/>
      <path d="${hair === 'long' ? 'M150 300C142 170 196 148 242 150 300 150 340 180 330 300 318 262 292 236 262 214 236 244 180 252 150 300Z' : 'M150 276C134 176 196 140 250 144 316 146 350 194 330 276 326 246 314 230 296 220 256 232 206 228 178 214 160 232 154 250 150 276Z'}" fill="${dark}"/>
      <g fill="${dark}"><circle cx="204" cy="292" r="6"/><circle cx="276" cy="292" r="6"/></g><path d="M214 346Q240 366 266 346" fill="none" stroke="#b8674f" stroke-width="5" stroke-linecap="round"/>${glasses}`
    },
  },
  /** Goods, machines, places. */
  photo: {
    width: 800,
    height: 600,
    // The shadow comes before the icon so that the icon stands on it. The icon is centred at 245 +
    // 310 / 2 = 400, like the label.
    draw: (icon, text, colours) =>
      `<defs>${gradient(colours)}<radialGradient id="l" cx=".5" cy=".4" r=".75"><stop stop-color="#fff"/><stop offset="1" stop-color="${colours[2]}"/></radialGradient></defs>
      <rect width="800" height="600" fill="url(#l)"/><rect y="430" width="800" height="170" fill="${colours[0]}" opacity=".08"/>
      <ellipse cx="400" cy="452" rx="190" ry="20" fill="${colours[3]}" opacity=".16"/>${symbol(icon, 245, 130, 310, colours[1])}
      <text x="400" y="532" font-size="34" fill="${colours[3]}" text-anchor="middle" ${font}>${escape(text)}</text>`,
  },
  /** A QR code with the text. */
  code: {
    width: 480,
    height: 480,
    draw: (_, text) => {
      const { size, data } = create(text, {}).modules
      // The modules are stored row by row. With a size of 21, index 44 is column 2 of row 2 and
      // becomes "M2 2h1v1h-1z". A single path holds all dark squares.
      const dots = Array.from(data, (isDark, i) => (isDark ? `M${i % size} ${Math.floor(i / size)}h1v1h-1z` : '')).join('')
      // The `viewBox` adds a light margin of 3 modules on each side, so 21 modules take up 27
      // units. `crispEdges` prevents fine lines between neighbouring squares.
      return `<rect width="480" height="480" fill="#fff"/><svg viewBox="-3 -3 ${size + 6} ${size + 6}" shape-rendering="crispEdges"><path d="${dots}"/></svg>`
    },
  },
  /** An article, with free space for its title. */
  article: {
    width: 800,
    height: 600,
    draw: (icon, text, colours) =>
      `<defs>${gradient(colours)}</defs><rect width="800" height="600" fill="url(#g)"/><g fill="#fff" opacity=".1">${backgroundFor(text)}</g>
      ${symbol(icon, 560, 160, 180, '#fff', 'opacity=".9"')}`,
  },
  /** A service; the motif stays visible if the picture is cropped above and below. */
  scene: { width: 800, height: 600, draw: (icon, text, colours) => drawService(symbol, icon, text, colours) },
  firm: { width: 800, height: 600, draw: (icon, text, colours) => drawFirm(symbol, icon, text, colours) },
  /** Goods on a table. */
  goods: {
    width: 800,
    height: 600,
    // The text isn't written on the picture; it only selects the background and the colours.
    draw: (icon, text, colours) =>
      `<defs><radialGradient id="l" cx=".5" cy=".42" r=".8"><stop stop-color="#fff"/><stop offset="1" stop-color="${colours[2]}"/></radialGradient></defs>
      <rect width="800" height="600" fill="url(#l)"/><g fill="${colours[0]}" opacity=".05">${backgroundFor(text)}</g><circle cx="400" cy="288" r="176" fill="${colours[0]}" opacity=".1"/>
      <ellipse cx="400" cy="424" rx="130" ry="13" fill="${colours[3]}" opacity=".2"/>${symbol(icon, 278, 178, 244, colours[1])}`,
  },
  banner: {
    width: 1125,
    height: 548,
    draw: (icon, text, colours) => {
      // Without "|" the second line stays empty, and anything after a second "|" is dropped.
      const [title = '', line = ''] = text.split('|')
      return `<defs>${gradient(colours)}</defs><rect width="1125" height="548" fill="url(#g)"/>
      <g fill="#fff"><circle cx="930" cy="250" r="330" opacity=".08"/><circle cx="930" cy="250" r="230" opacity=".1"/><circle cx="930" cy="250" r="140" opacity=".14"/>
      <path d="M0 470 Q280 400 560 470 T1125 440 V548 H0Z" opacity=".1"/></g>${symbol(icon, 790, 110, 280, '#fff')}
      <text x="72" y="246" font-size="68" font-weight="600" fill="#fff" ${font}>${escape(title)}</text>
      <text x="74" y="316" font-size="34" fill="#fff" opacity=".92" ${font}>${escape(line)}</text>`
    },
  },
  /** Fills a phone's screen. */
  splash: {
    width: 1080,
    height: 2340,
    draw: (icon, text, colours) => {
      const [title = '', line = ''] = text.split('|')
      return `<defs>${gradient(colours)}</defs><rect width="1080" height="2340" fill="url(#g)"/>
      <g fill="#fff"><circle cx="540" cy="980" r="620" opacity=".06"/><circle cx="540" cy="980" r="440" opacity=".08"/><circle cx="540" cy="980" r="280" opacity=".12"/>
      <path d="M0 1960 Q270 1860 540 1950 T1080 1920 V2340 H0Z" opacity=".12"/><path d="M0 2080 Q270 2000 540 2070 T1080 2040 V2340 H0Z" opacity=".14"/></g>
      ${symbol(icon, 340, 780, 400, '#fff')}
      <text x="540" y="1540" font-size="92" font-weight="600" fill="#fff" text-anchor="middle" ${font}>${escape(title)}</text>
      <text x="540" y="1640" font-size="44" fill="#fff" opacity=".92" text-anchor="middle" ${font}>${escape(line)}</text>`
    },
  },
} satisfies Record<string, Drawing>

/**
 * The file id of a picture that is drawn when it is requested: `picture('logo', 'buildings-2', '澄湖精密')`. The colours depend on the text;
 * "|" separates the title from the line below it.
 */
export const picture = (kind: keyof typeof drawings, icon: string, text = ''): string =>
  `pic_${kind}_${icon}_${Buffer.from(text).toString('base64url')}`

/**
 * The icon isn't drawn, but an id needs one to match the pattern in `drawPicture`.
 */
export const avatar = (name: string): string => picture('avatar', 'user', name)

/** The SVG for an id from `picture`. */
export function drawPicture(id: string): string | undefined {
  // Neither the kind nor the icon can contain "_", so the split stays clear even if the encoded
  // text has one. An id that doesn't match leaves `kind` empty and ends in `undefined`.
  const [, kind = '', icon = '', code = ''] = id.match(/^pic_([a-z]+)_([a-z\d-]+)_([\w-]*)$/) ?? []
  // The kind comes from the id, and a word like "constructor" fits the pattern. `hasOwn` keeps
  // inherited properties from being taken for drawings.
  const drawing: Drawing | undefined = Object.hasOwn(drawings, kind) ? drawings[kind as keyof typeof drawings] : undefined
  if (!drawing) return undefined
  const text = Buffer.from(code, 'base64url').toString()
  // Depends on the order of the characters, so similar texts can differ in colour. "AB" gives 65 *
  // 7 + 66 = 521, and 521 % 8 = 1 selects the second palette. Without a text, the icon decides.
  const sum = [...(text || icon)].reduce((total, char) => total * 7 + char.charCodeAt(0), 0)
  const { width, height } = drawing
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">${drawing.draw(icon, text, palettes[sum % palettes.length]!)}</svg>`
}
