const written = /^([-−–]?)([1-9]\d{0,2}(?:[, ]\d{3})+|\d*)(?:[.,。](\d*))?$/

/**
 * The number that a typed or pasted text stands for; "" as long as it has no digit, and nothing where it is no single number.
 * Commas and blanks between groups of three part thousands, any other comma is a point.
 */
export function numberIn(typed: string): string | undefined {
  const bare = typed
    .normalize('NFKC')
    .replace(/\p{Cf}/gu, '')
    .trim()
    .replace(/^\+/, '')
    .replace(/^([-−–]?)\s*¥\s*|\s*元$/g, '$1')
  const [text, sign, whole = '', fraction] = written.exec(bare) ?? []
  if (text === undefined) return undefined
  if (!whole && !fraction) return ''
  return `${sign && '-'}${whole.replace(/\D/g, '') || '0'}${fraction ? `.${fraction}` : ''}`
}

/** Whoever gives something else than a number is told. */
export const noNumber = '请输入一个数字'
