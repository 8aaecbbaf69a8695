/** In a mail that was written to stop the app, what never ends goes on to the end, and is read only once. */
const markup = /<style[^]*?(?:<\/style|$)|<[a-z/!?][^>]*/gi

/** The Chinese characters of a text or a mail, run together, without the names of its fonts. */
export const chineseOf = (text = ''): string => text.replace(markup, '').replace(/[^\u4e00-\u9fa5]+/g, '')

/**
 * A mail as markup. One without anything like a tag, which "<li@a.cn>" is not, is plain text and keeps its lines. Office programs write
 * their style sheets as a comment, for which the cleaning would throw them out.
 */
export function asMarkup(text = ''): string {
  if (!text || /<[/!]?[a-z][\w-]*(:[a-z][\w-]*)?(\s[^<>]*)?\/?>/i.test(text)) return text.replace(/(<style(?:\s[^<>]*)?>)\s*<!--/gi, '$1')
  const shown = text.replace(/&(?!#?\w+;)/g, '&amp;').replaceAll('<', '&lt;')
  return `<pre style="font: inherit; white-space: pre-wrap">${shown}</pre>`
}

/** What stands in the avatar of a name: its last two characters before any remark, or its first letter or digit. */
export function billShowName(name?: string): string | undefined {
  if (!name) return undefined
  const text = name.replace(/\s/g, '')
  const end = text.search(/[\w()（）<>]/)
  if (end === 0) return text[0]
  return [...(end > 0 ? text.slice(0, end) : text)].slice(-2).join('')
}
