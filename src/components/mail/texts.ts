/** The Chinese characters of a text or a mail's markup, run together. */
export const chineseOf = (text = ''): string => text.replace(/[^\u4e00-\u9fa5]+/g, '')

/** What stands in the avatar of a name: its last two characters before any remark, or its first letter or digit. */
export function billShowName(name?: string): string | undefined {
  if (!name) return undefined
  const text = name.replace(/\s/g, '')
  const end = text.search(/[\w()（）<>]/)
  if (end === 0) return text[0]
  return [...(end > 0 ? text.slice(0, end) : text)].slice(-2).join('')
}
