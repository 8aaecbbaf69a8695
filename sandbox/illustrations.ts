/** The two ends of a gradient, a light background, a dark colour. */
export type Colours = readonly [from: string, to: string, pale: string, ink: string]

/**
 * Returns SVG markup that is pasted in as it is. Both callers choose x and y as the top left
 * corner of a square: 224 + 80 / 2 = 264 is the centre of the icon's tile, 202 + 124 / 2.
 */
type Symbol = (name: string, x: number, y: number, size: number, colour: string) => string

/**
 * The first stop carries no offset, which SVG reads as 0; the second gets its offset by rewriting
 * the text "<stop", so both arguments must come from gradientStop. A steep gradient runs straight
 * down, otherwise it runs from corner to corner.
 */
const gradient = (id: string, from: string, to: string, steep = false) =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="${steep ? 0 : 1}" y2="1">${from}${to.replace('<stop', '<stop offset="1"')}</linearGradient>`
const gradientStop = (colour: string, opacity = 1) => `<stop stop-color="${colour}" stop-opacity="${opacity}"/>`
/**
 * The y is the top edge, so a caller that wants the bar centred on a line subtracts 6, half the
 * height.
 */
const textBar = (x: number, y: number, width: number, colour: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="12" rx="6" fill="${colour}" opacity=".24"/>`

/** The drawings on a service's sheet: checklist, bars, curve, pie. */
const sheets: ((colours: Colours) => string)[] = [
  ([from, to]) =>
    [150, 110, 130]
      .map((width, i) => {
        const y = 232 + i * 44
        // The stroke runs from x 297 over 303 to 313, so its middle is 305, the centre of the
        // circle behind it.
        const tick = `<path d="M297 ${y}l6 6 10-12" fill="none" stroke="${to}" stroke-width="5" stroke-linecap="round" stroke-linejoin="round"/>`
        return `<circle cx="305" cy="${y}" r="16" fill="${from}" opacity=".2"/>${tick}${textBar(336, y - 6, width, from)}`
      })
      .join(''),
  ([from, to]) =>
    [60, 92, 46, 118, 82]
      .map(
        (height, i) =>
          `<rect x="${300 + i * 42}" y="${344 - height}" width="24" height="${height}" rx="7" fill="${i === 3 ? to : from}" opacity="${i === 3 ? 1 : 0.3}"/>`,
      )
      .join(''),
  ([from, to]) => {
    // The same path serves twice: closed down to the base line at 346 it is the filled area, left
    // open it is the line. The dot sits on its last point, 506 220, and H292 returns to its first
    // x, so these numbers must change together.
    const curve = 'M292 330C330 320 342 262 386 276S440 310 506 220'
    return `<path d="${curve}V346H292Z" fill="${from}" opacity=".14"/><path d="${curve}" fill="none" stroke="${to}" stroke-width="9" stroke-linecap="round"/><circle cx="506" cy="220" r="12" fill="${to}"/>`
  },
  ([from, to]) =>
    `<g fill="none" stroke-width="17"><circle cx="350" cy="270" r="42" stroke="${from}" stroke-opacity=".22"/><path d="M350 228a42 42 0 0 1 30 72" stroke="${to}" stroke-linecap="round"/></g>${[96, 72, 84].map((width, i) => textBar(418, 238 + i * 28, width, from)).join('')}`,
]

/** The picture of a service: a sheet with an icon. */
export function drawService(symbol: Symbol, icon: string, text: string, colours: Colours): string {
  const [from, to, pale, ink] = colours
  // The same text gives the same sheet each time. "AB" gives (65 + 2) % 4 = 3, the last sheet,
  // tilted by 4 degrees. The text must not be empty, because charCodeAt would give NaN and no
  // sheet. The list of tilts needs one entry for each sheet.
  const kind = (text.charCodeAt(0) + text.length) % sheets.length
  // Later shapes cover earlier ones. The ink rectangles are shadows, 12 and 8 units below their
  // white or coloured twins. The icon's tile stands outside the rotated group and so stays
  // upright.
  return `<defs>${gradient('g', gradientStop(pale), gradientStop(from, 0.42))}${gradient('t', gradientStop(from), gradientStop(to))}</defs>
  <path d="M0 0H800V600H0Z" fill="#fff"/><path d="M0 0H800V600H0Z" fill="url(#g)"/>
  <g fill="#fff" opacity=".28"><circle cx="640" cy="180" r="210"/><circle cx="130" cy="480" r="140"/></g>
  <g transform="translate(-68 -68) scale(1.24)"><g transform="rotate(${[-4, 3, -3, 4][kind]} 400 290)">
  <rect x="264" y="188" width="280" height="204" rx="26" fill="${ink}" opacity=".12"/><rect x="264" y="176" width="280" height="204" rx="26" fill="#fff"/>${sheets[kind]!(colours)}</g>
  <rect x="202" y="296" width="124" height="124" rx="34" fill="${ink}" opacity=".2"/><rect x="202" y="288" width="124" height="124" rx="34" fill="url(#t)"/>${symbol(icon, 224, 310, 80, '#fff')}</g>`
}

/** The picture of an enterprise: a building with an icon above the windows. */
export function drawFirm(symbol: Symbol, icon: string, text: string, [from, to, pale]: Colours): string {
  // Odd lengths put the side building on the right and the tree on the left, even lengths the
  // reverse, so the two don't cover each other.
  const side = text.length % 2
  const windows = Array.from({ length: 15 }, (_, i) => {
    // Since 7 and 5 share no factor, two windows in each row of five are lit, in the same columns
    // on each floor. With a text of length 4, i = 1 gives 11 % 5 = 1 and i = 3 gives 25 % 5 = 0.
    const isLit = (i * 7 + text.length) % 5 < 2
    return `<rect x="${320 + (i % 5) * 34}" y="${272 + Math.floor(i / 5) * 42}" width="22" height="26" rx="4" opacity="${isLit ? 0.95 : 0.5}"/>`
  }).join('')
  return `<defs>${gradient('g', gradientStop(from, 0.38), gradientStop(pale), true)}${gradient('b', gradientStop(from), gradientStop(to), true)}</defs>
  <path d="M0 0H800V600H0Z" fill="#fff"/><path d="M0 0H800V600H0Z" fill="url(#g)"/>
  <g fill="#fff" opacity=".7"><path d="M90 190a34 34 0 0 1 64-14 28 28 0 0 1 42 24 20 20 0 0 1-4 40H96a26 26 0 0 1-6-50z"/><path d="M610 150a26 26 0 0 1 48-10 22 22 0 0 1 34 18 16 16 0 0 1-4 31H616a20 20 0 0 1-6-39z"/></g>
  <path d="M0 430Q200 390 400 426T800 410V600H0Z" fill="${from}" opacity=".16"/>
  <rect x="${side ? 515 : 185}" y="${side ? 250 : 290}" width="120" height="190" rx="10" fill="${from}" opacity=".45"/>
  <rect x="300" y="168" width="200" height="272" rx="14" fill="url(#b)"/><g fill="#fff">${windows}<rect x="376" y="396" width="48" height="44" rx="6"/><rect x="352" y="188" width="96" height="66" rx="18"/></g>${symbol(icon, 374, 195, 52, to)}
  <path d="M0 440H800V600H0Z" fill="${to}" opacity=".13"/><g fill="${to}" opacity=".55"><circle cx="${side ? 245 : 560}" cy="400" r="32"/><path d="M${side ? 242 : 557} 420h6v24h-6z"/></g>`
}
