import { randomArray } from '@/utils/texts'

export type Key = number | string

/**
 * The text with one more key, or nothing where it wouldn't stay well formed: one point with a digit before it, one "-" in front,
 * and at most so many decimals, if any number is given.
 */
export function withKey(typed: string, key: Key, decimals = 0): string | undefined {
  if (key === '-') return typed ? undefined : '-'
  if (key === '.') return typed.includes('.') ? undefined : `${/\d$/.test(typed) ? typed : `${typed}0`}.`
  const [, fraction = ''] = typed.split('.')
  return decimals && fraction.length >= decimals ? undefined : `${typed}${key}`
}

const digits: Key[] = [1, 2, 3, 4, 5, 6, 7, 8, 9]

export function numberKeys(mode: string, withSigns: boolean, random: boolean): Key[] {
  const signed = withSigns ? [...digits, '.', 0, '-'] : [...digits, 0]
  const keys = mode === 'card' ? [...digits, 'X', 0] : mode === 'amount' ? [...digits, '.', 0] : signed
  return random ? randomArray(keys) : keys
}

/** The rows of the plate keyboard: provinces and the special last characters, or letters and digits. */
export function plateKeys(set: 'provinces' | 'letters', random: boolean): string[][] {
  const rows = {
    provinces: ['京津沪渝冀豫云辽黑湘', '皖鲁新苏浙赣鄂桂甘晋', '蒙陕吉闽贵粤青藏川宁', '琼港澳使领学警挂'],
    letters: ['1234567890', 'QWERTYUIOP', 'ASDFGHJKL', 'ZXCVBNM'],
  }[set]
  if (!random) return rows.map((row) => [...row])
  const mixed = randomArray([...rows.join('')])
  return rows.map((row) => mixed.splice(0, row.length))
}
