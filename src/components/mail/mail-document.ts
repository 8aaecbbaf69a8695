import DOMPurify from 'dompurify'
import { opensWithLogin, ownHosts, parseUrl, addressKind } from '@/shell/addresses'
import { asBase64 } from '@/shell/phone-files'
import { serverAddress } from '@/shell/system'
import { download } from '@/shell/transfer'
import { cleanMarkup, followLink } from '@/utils/markup'
import { displayMode } from '@/utils/modes'
import { withLogin } from '@/utils/space'
import { asMarkup, chineseOf } from './texts'

/** Enlarges a mail in the large-text mode, like the app around it. Returns the factor. */
export function applyTextScale({ style }: HTMLElement): number {
  const size = displayMode() === 'default' ? 1 : 4 / 3
  style.setProperty('--size', String(size))
  return size
}

/** Chinese can break after every character: without minimum widths, wide tables would have vertical text in a narrow window. */
export function widenCells(body: HTMLElement): void {
  for (const cell of body.querySelectorAll<HTMLElement>('td:not(:has(table)), th')) {
    const { length } = chineseOf(cell.textContent)
    if (length) cell.style.minWidth = `${Math.min(length, 4)}em`
  }
}

/** Fits padded boxes and tables for wide windows into the available width. WebKit ignores a table's `max-width`. */
export function narrowTables(body: HTMLElement): void {
  const isWide = ({ offsetWidth }: HTMLElement) => offsetWidth > body.clientWidth
  const boxes = [...body.querySelectorAll('div')].filter(isWide).map((box) => [box, box.offsetHeight] as const)
  for (const [{ style }] of boxes) style.boxSizing = 'border-box'
  // A fixed height now includes the padding. The former height stays the minimum, as floating elements don't extend a box.
  const overflowingBoxes = boxes.filter(([box, height]) => box.offsetHeight < height && box.scrollHeight > box.clientHeight)
  for (const [{ style }, height] of overflowingBoxes) Object.assign(style, { minHeight: `${height}px`, height: 'auto' })
  const cellsOf = (table: HTMLElement) => [...table.querySelectorAll<HTMLElement>('td, th')]
  const isNowrap = (cell: HTMLElement) => getComputedStyle(cell).whiteSpace === 'nowrap'
  // As in a spreadsheet, a text may extend over empty cells.
  const isOverflowing = (cell: HTMLElement) =>
    cell.scrollWidth > cell.clientWidth && cell.nextElementSibling?.textContent.trim() !== '' && isNowrap(cell)
  const wideTables = [...body.querySelectorAll('table')].filter((table) => isWide(table) || cellsOf(table).some(isOverflowing))
  // Only cells with a long link may break anywhere, so that numbers stay whole elsewhere.
  const cells = new Set(wideTables.flatMap(cellsOf))
  const longCells = [...cells].filter(({ innerText }) => /[!-~]{30}/.test(innerText))
  for (const { style } of wideTables) {
    style.setProperty('width', '100%', 'important')
    // With the fixed column widths of spreadsheets, texts would overlap.
    style.setProperty('table-layout', 'auto', 'important')
  }
  for (const { style } of longCells) Object.assign(style, { overflowWrap: 'anywhere', minWidth: '7em' })
  // Spreadsheets forbid line breaks in cells: if necessary, allows them in long texts, then also in dates and numbers.
  for (const length of [16, 0]) {
    const nowrapCells = wideTables
      .filter(isWide)
      .flatMap(cellsOf)
      .filter((cell) => cell.innerText.length > length && isNowrap(cell))
    for (const { style } of nowrapCells) style.setProperty('white-space', 'normal', 'important')
  }
}

/** Headings designed for a single line would overlap themselves when they wrap. Single lines and images keep their line height. */
export function fixLineHeights(body: HTMLElement): void {
  const wrappedHeadings = [...body.querySelectorAll<HTMLElement>('h1, h2, h3, h4, h5, h6')].filter((heading) => {
    const { lineHeight, fontSize } = getComputedStyle(heading)
    const line = parseFloat(lineHeight)
    return line < 1.4 * parseFloat(fontSize) && heading.offsetHeight > 1.5 * line && heading.innerText.trim()
  })
  for (const { style } of wrappedHeadings) style.setProperty('line-height', '1.4', 'important')
}

/**
 * Enables the links of a mail, which the app opens from now on. Where scripts are forbidden, WebKit runs no listeners and opens links
 * itself: those that only the app may open are removed there.
 */
export function enableLinks(body: HTMLElement): void {
  body.addEventListener('click', followLink)
  body.addEventListener('auxclick', followLink)
  for (const it of body.querySelectorAll<HTMLElement>('[inert]')) it.inert = false
  let runsListeners = false
  body.addEventListener('heard', () => (runsListeners = true))
  body.dispatchEvent(new Event('heard'))
  if (runsListeners) return
  for (const link of body.querySelectorAll('[href]')) {
    const address = link.getAttribute('href')!
    if (address === '#' || (addressKind(address) !== 'outside' && !opensWithLogin(address))) link.removeAttribute('href')
  }
}

/**
 * Shows an image from the platform's file space. The frame can't load it: if its policy allowed a platform address, the host of any other
 * image could redirect to the platform's endpoints.
 */
export async function embedPlatformPicture(picture: HTMLImageElement, closed: AbortSignal): Promise<void> {
  const address = picture.getAttribute('src') ?? ''
  if (addressKind(address) !== 'file') return
  const response = await download({ url: withLogin(new URL(address, serverAddress).href), signal: closed }).catch(() => undefined)
  if (response?.statusCode !== 200) return
  // As a data URL, it is sent along when the user copies it into a reply.
  picture.src = `data:${response.file.type};base64,${await asBase64(response.file)}`
}

/** The hosts from which a mail loads images. The platform's own are left out: an "image" there could be a request with the user's login. */
export function pictureHosts(html: string): string[] {
  const found = html.matchAll(
    /(?:src|srcset|background)\s*=\s*(?:["']\s*)?((?:https?:)?\/\/[\w.-]+(?::\d+)?)|url\(\s*(?:(?:["']|&#?\w+;)\s*)?((?:https?:)?\/\/[\w.-]+(?::\d+)?)/gi,
  )
  // In a policy, "http:" also allows "https:".
  const hosts = new Set([...found].map(([, picture, style]) => (picture ?? style)!.toLowerCase().replace(/^\/\//, 'http://')))
  return [...hosts].filter((host) => {
    const name = parseUrl(host)?.hostname
    return name && !ownHosts.includes(name)
  })
}

const baseStyles = `
  html { -webkit-text-size-adjust: 100%; }
  body { display: flow-root; margin: 0; zoom: var(--size, 1); color: #1f2329; font: 16px/1.65 system-ui, 'PingFang SC', 'Noto Sans CJK SC', sans-serif; overflow-wrap: break-word; }
  table, div, img { max-width: 100% !important; }
  td, th { overflow-wrap: break-word; }
  img { height: auto; }
  pre { white-space: pre-wrap; }
  blockquote { margin: 12px 0; padding-left: 12px; border-left: 3px solid #d5dbe1; }`
// The width of pictures that aren't loaded would shrink the text. With its aspect ratio, WebKit shows a 1×1 picture as a frame of 400 px.
const unloadedPictures = `
  img:not([src^='data:']) { width: auto !important; height: auto !important; aspect-ratio: auto !important; }`
// Replaces `widenCells`, whose changes would be sent with the mail.
const editing = `
  td:not(:has(table)), th { min-width: 2em; }
  body { box-sizing: border-box; min-height: calc(100vh / var(--size, 1)); outline: 0; }
  body > :is(p, div):has(+ blockquote:last-child) { min-height: calc(50vh / var(--size, 1)); }
  body:is(:empty, :has(> br:only-child)):not(:has(> :not(br)))::before { position: absolute; color: #767d87; content: '开始输入...'; pointer-events: none; }`

/** The frame is as high as its content: elements with a viewport height would make both grow endlessly. */
function removeViewportHeights(content: Element): Element {
  const replaceHeights = (style: string) => style.replace(/(?<!line-)height\s*:[^:;}]*\d[dls]?vh/gi, 'height: auto')
  for (const it of content.querySelectorAll('style')) it.textContent = replaceHeights(it.textContent)
  for (const it of content.querySelectorAll('[style]')) it.setAttribute('style', replaceHeights(it.getAttribute('style')!))
  return content
}

/** Disables the links until `enableLinks` runs. Images may delay it for minutes, in which the text can already be read and copied. */
function disableLinks(content: Element): string {
  for (const it of content.querySelectorAll<HTMLElement>('[href], [usemap]')) it.inert = true
  return content.innerHTML
}

/**
 * The document of a frame for a mail from outside: it runs no scripts, sends nothing, and loads images only from the hosts that the user
 * has allowed.
 */
export function mailDocument(html: string, { hosts = [], edits = false }: { hosts?: string[]; edits?: boolean } = {}): string {
  const rules = { FORCE_BODY: true, FORBID_TAGS: ['form', 'input', 'button', 'textarea', 'select', 'video', 'audio'] }
  // The editor opens no links, and those in a quoted mail must stay.
  const clean = edits
    ? DOMPurify.sanitize(html, rules)
    : disableLinks(removeViewportHeights(cleanMarkup(asMarkup(html), { ...rules, USE_PROFILES: { html: true }, FORBID_ATTR: ['rel'] })))
  // Inline, so that no style sheet of the mail can make the page as wide as on a desktop, or as high as the frame, which has no room for a
  // margin.
  const width = 'width: auto !important; min-width: 0 !important'
  const height = edits ? '' : '; height: auto !important; min-height: 0 !important; max-height: none !important'
  const policy = `default-src 'none'; style-src 'unsafe-inline'; img-src data: ${hosts.join(' ')}; form-action 'none'; base-uri 'none'`
  return `<!doctype html><html lang="zh" style="${width}${height}"><head><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}">
<meta name="referrer" content="no-referrer"><base target="_blank"><style>${baseStyles}${edits ? editing : hosts.length ? '' : unloadedPictures}</style></head><body style="${width}; position: static !important; margin: 0 !important">${clean}</body></html>`
}
