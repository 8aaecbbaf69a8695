const provinceCodes = '11 12 13 14 15 21 22 23 31 32 33 34 35 36 37 41 42 43 44 45 46 50 51 52 53 54 61 62 63 64 65 71 81 82 91'.split(' ')
const day = '(0[0-9]|1[0-2])([0-2]\\d|3[01])'
const identityPattern = new RegExp(`^[1-9]\\d{7}${day}\\d{3}$|^[1-9]\\d{5}[1-9]\\d{3}${day}\\d{3}[\\dX]$`)

const weightedSum = (values: number[], weights: number[]) => weights.reduce((sum, weight, i) => sum + weight * values[i]!, 0)

/** A resident identity number of 15 digits, or of 18 with its check character (GB 11643). */
export function identityCodeValid(text: string): boolean {
  if (!identityPattern.test(text) || !provinceCodes.includes(text.slice(0, 2))) return false
  if (text.length === 15) return true
  const sum = weightedSum([...text].map(Number), [7, 9, 10, 5, 8, 4, 2, 1, 6, 3, 7, 9, 10, 5, 8, 4, 2])
  return '10X98765432'[sum % 11] === text[17]
}

const creditAlphabet = '0123456789ABCDEFGHJKLMNPQRTUWXY'

/** A unified social credit code (GB 32100). */
export function checkBusinessLicense(text: string): boolean {
  if (!/^[159Y][1239]\d{6}[0-9A-HJ-NPQRTUWXY]{10}$/.test(text)) return false
  const values = [...text].map((letter) => creditAlphabet.indexOf(letter))
  const sum = weightedSum(values, [1, 3, 9, 27, 19, 26, 16, 17, 20, 29, 25, 13, 8, 24, 10, 30, 28])
  return creditAlphabet[(31 - (sum % 31)) % 31] === text[17]
}

/** Chinese or Latin letters; a dot separates the parts of many names. */
export const personName = /^[\p{Script=Han}A-Za-z]+(·[\p{Script=Han}A-Za-z]+)*$/u

/** No value, an empty text or an empty list. */
export const isNothing = (value: unknown): boolean =>
  value === undefined || value === null || value === '' || (Array.isArray(value) && !value.length)

const isEmpty = (value: unknown): boolean => value === undefined || value === null || value === ''
const matches = (form: RegExp) => (text: unknown) => form.test(String(text ?? ''))

/** Format checks; each returns whether the value is valid. */
export const test = {
  empty: isEmpty,
  isEmpty,
  array: (value: unknown): value is unknown[] => Array.isArray(value),
  /** An absolute address. */
  url: matches(/^(https?|wss?|ftp):\/\/[^\s/?#]+/i),
  email: matches(/^[\w.!#$%&'*+/=?^`{|}~-]+@[a-z\d-]+(\.[a-z\d-]+)+$/i),
  /** With or without the country code. */
  mobile: matches(/^(\+?86|0086)?[\s-]?1[3-9]\d{9}$/),
  /** Exactly the 11 digits. */
  mobile2: matches(/^1[3-9]\d{9}$/),
  /** Also 400, 800 and service numbers (95588); each with or without an extension. */
  landline: matches(/^((\(?0\d{2,3}\)?[\s-]?)?([2-9]\d{6,7}|9[56]\d{3,4})|[48]00([\s-]?\d){7})([-转]\d{1,6})?$/),
  /** Only Chinese characters; with `false`, at least one. */
  chinese: (text: unknown, whole = true): boolean => (whole ? /^\p{Script=Han}+$/u : /\p{Script=Han}/u).test(String(text ?? '')),
  idCard: (text: unknown): boolean => identityCodeValid(String(text ?? '')),
}
