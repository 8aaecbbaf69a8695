/**
 * Style sheets and tags. Without an end, a style sheet matches up to the end of the text in one pass, so that a malicious mail can't freeze
 * the app.
 */
const markup = /<style[^]*?(?:<\/style|$)|<[a-z/!?][^>]*/gi

/** The Chinese characters of a text or mail in one string, without the font names in its styles. */
export const chineseOf = (text = ''): string => text.replace(markup, '').replace(/[^\u4e00-\u9fa5]+/g, '')

/**
 * A mail as HTML. One without tags is plain text and keeps its lines; "<li@a.cn>" isn't a tag. Office programs write style sheets as
 * comments, which sanitizing would remove.
 */
export function asMarkup(text = ''): string {
  if (!text || /<[/!]?[a-z][\w-]*(:[a-z][\w-]*)?(\s[^<>]*)?\/?>/i.test(text)) return text.replace(/(<style(?:\s[^<>]*)?>)\s*<!--/gi, '$1')
  const shown = text.replace(/&(?!#?\w+;)/g, '&amp;').replaceAll('<', '&lt;')
  return `<pre style="font: inherit; white-space: pre-wrap">${shown}</pre>`
}

/** The text of an avatar: the last two characters of the name before any remark, or its first letter or digit. */
export function billShowName(name?: string): string | undefined {
  if (!name) return undefined
  const text = name.replace(/\s/g, '')
  const end = text.search(/[\w()（）<>]/)
  if (end === 0) return text[0]
  return [...(end > 0 ? text.slice(0, end) : text)].slice(-2).join('')
}
