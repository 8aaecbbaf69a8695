/** What of a typed text makes a number: its digits, the first point and a minus in front. A point alone begins "0.". */
export function numberIn(typed: string): string {
  const text = typed
    .normalize('NFKC')
    .replaceAll('。', '.')
    .replace(/[^\d.-]/g, '')
  const [whole = '', ...rest] = text.replace(/(?!^)-/g, '').split('.')
  return rest.length ? `${whole}.${rest.join('')}`.replace(/^(-?)\.$/, '$10.') : whole
}
