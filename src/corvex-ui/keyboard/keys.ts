import { randomArray } from '@/utils/texts'
import { parseNumberText } from '../components/d-input/number'

export type Key = number | string

/**
 * The text with one more key, or `undefined` if the key isn't allowed: "-" only at the start, at most `decimals` decimals (0: no limit). A
 * point without a digit before it gets a 0. Physical keyboards also send commas, whose meaning depends on the whole text.
 */
export function withKey(typed: string, key: Key, decimals = 0): string | undefined {
  if (key === '-') return typed ? undefined : '-'
  const isPoint = key === '.' || key === ','
  const next = `${typed}${isPoint && !/\d$/.test(typed) ? '0' : ''}${key}`
  if (!/[.,]/.test(next)) return next
  const [, fraction = ''] = parseNumberText(next)?.split('.') ?? []
  return parseNumberText(next) === undefined || (decimals && fraction.length > decimals) ? undefined : next
}

const digits: Key[] = [1, 2, 3, 4, 5, 6, 7, 8, 9]

export function numberKeys(mode: string, withSigns: boolean, random: boolean): Key[] {
  const keysWithSigns = withSigns ? [...digits, '.', 0, '-'] : [...digits, 0]
  const keys = mode === 'card' ? [...digits, 'X', 0] : mode === 'amount' ? [...digits, '.', 0] : keysWithSigns
  return random ? randomArray(keys) : keys
}

/** Rows of the licence plate keyboard: provinces and special last characters, or letters and digits. */
export function plateKeys(set: 'provinces' | 'letters', random: boolean): string[][] {
  const rows = {
    provinces: ['京津沪渝冀豫云辽黑湘', '皖鲁新苏浙赣鄂桂甘晋', '蒙陕吉闽贵粤青藏川宁', '琼港澳使领学警挂'],
    letters: ['1234567890', 'QWERTYUIOP', 'ASDFGHJKL', 'ZXCVBNM'],
  }[set]
  if (!random) return rows.map((row) => [...row])
  const shuffledKeys = randomArray([...rows.join('')])
  return rows.map((row) => shuffledKeys.splice(0, row.length))
}
