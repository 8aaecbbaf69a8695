import DOMPurify, { type Config } from 'dompurify'
import { addressKind } from '@/shell/addresses'
import { openApp, openOutside } from '@/shell/device'
import { toast } from '@/shell/notices'
import { serverAddress } from '@/shell/system'
import { openDocument } from './market'

/**
 * Removes scripts and event handlers from other people's HTML. Links can only lead outside or to a page of the platform. `followLink` opens
 * stored files: as a separate page, a file would run with the user's login.
 */
export function cleanMarkup(html: string, rules: Config, root = serverAddress): Element {
  const config = { ...rules, ALLOW_DATA_ATTR: false, RETURN_DOM: true } as const
  const content = DOMPurify.sanitize(html, config)!
  for (const link of content.querySelectorAll<HTMLElement>('[href]')) {
    const address = link.getAttribute('href')!
    const kind = address.startsWith('#') ? undefined : addressKind(address, root)
    const url = kind ? new URL(address, root).href : '#'
    if (kind === 'file') link.dataset.file = url
    link.setAttribute('href', kind === 'file' ? '#' : url)
  }
  // Word moves signatures to the right half of a sheet, which is beyond the edge of a phone.
  for (const { style, localName } of content.querySelectorAll<HTMLElement>('[style]')) {
    for (const name of ['marginLeft', 'paddingLeft', 'textIndent'] as const) {
      if (/^\d{3}.*pt$/.test(style[name])) style[name] = `min(35vw, ${style[name]})`
    }
    // Word lets paragraphs begin in the margin of the sheet, which a phone doesn't have.
    if (localName === 'p' && style.marginLeft.startsWith('-')) style.marginLeft = ''
  }
  // Without an alternative text, a picture that isn't loaded shows an icon.
  for (const picture of content.querySelectorAll<HTMLImageElement>('img:not([alt])')) picture.alt = ''
  // Keeps the aspect ratio of a picture that was resized on a PC, where there is less room.
  for (const { style } of content.querySelectorAll<HTMLElement>('img[style]')) {
    const size = /^([\d.]+)([a-z]+) ([\d.]+)\2$/.exec(`${style.width} ${style.height}`)
    if (size && Number(size[1]) * Number(size[3])) Object.assign(style, { height: 'fit-content', aspectRatio: `${size[1]} / ${size[3]}` })
  }
  return content
}

/** Follows a tapped link: files open in the app, unsafe links not at all. Returns whether a link was tapped. */
export function followLink(event: MouseEvent): boolean {
  const link = (event.target as Element).closest<HTMLElement>('[href]')
  // Other mouse buttons open a menu or go back.
  if (!link || event.button > 1) return false
  event.preventDefault()
  const address = link.getAttribute('href')!
  const { file } = link.dataset
  if (file) void openDocument(file, link.textContent.trim() || '文件')
  else if (address === '#') toast('无法打开此链接')
  else if (/^https?:/.test(address)) openOutside(address).catch(() => toast('无法打开此链接'))
  else openApp(address)
  return true
}
