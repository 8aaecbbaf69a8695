/** What of a typed text makes a number: its digits, the first point and a minus in front. */
export function numberIn(typed: string): string {
  const text = typed.normalize('NFKC').replace(/[^\d.-]/g, '')
  const [whole = '', ...rest] = text.replace(/(?!^)-/g, '').split('.')
  return rest.length ? `${whole}.${rest.join('')}` : whole
}
