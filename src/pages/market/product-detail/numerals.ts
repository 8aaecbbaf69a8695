/**
 * Writes a number in Chinese numerals, digit by digit.
 */
const digits = '零一二三四五六七八九'
const places = ['', '十', '百']

/** 1 to 999 in Chinese numerals: 11 is 一十一, 110 is 一百一十. */
export function arabicToChinese(value: unknown): string {
  const number = Number(value)
  if (Number.isNaN(number)) return ''
  const text = [...String(number)]
    .map((digit, i, all) => (digit === '0' ? '零' : digits[Number(digit)]! + places[all.length - 1 - i]!))
    .join('')
  // 100 goes from 一百零零 to 一百零 to 一百; a lone 零 stays.
  const short = text.replace(/零+/g, '零').replace(/(?<=.)零$/, '')
  return short === '一十' ? '十' : short
}
