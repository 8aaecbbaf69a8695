const numberPattern = /^([-−–]?)([1-9]\d{0,2}(?:[, ]\d{3})+|\d*)(?:[.,。](\d*))?$/

/**
 * The number in a typed or pasted text: "" if it has no digit yet, `undefined` if it isn't one number. Commas and spaces between groups of
 * three digits separate thousands; any other comma is a decimal point.
 */
export function parseNumberText(typed: string): string | undefined {
  const cleanText = typed
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .trim()
    .replace(/^\+/, '')
    .replace(/^([-−–]?)\s*¥\s*|\s*元$/g, '$1')
  const [text, sign, integer = '', fraction] = numberPattern.exec(cleanText) ?? []
  if (text === undefined) return undefined
  if (!integer && !fraction) return ''
  return `${sign && '-'}${integer.replace(/\D/g, '') || '0'}${fraction ? `.${fraction}` : ''}`
}

/** Toast for input that isn't a number. */
export const notANumberText = '请输入一个数字'
