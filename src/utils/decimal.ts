/** Exact calculation with decimal texts of any length: floating-point numbers would make money and quantities inexact. */

/** The number `units` / 10^`digits`. */
interface Decimal {
  units: bigint
  digits: number
}

const decimalPattern = /^([+-]?)(\d*)\.?(\d*)(?:e([+-]?\d{1,3}))?$/i
const power = (digits: number) => 10n ** BigInt(digits)

export const isDecimal = (value: unknown): boolean => /\d/.test(String(value)) && decimalPattern.test(String(value).trim())

/** Reads a number or a text that is wholly a decimal number; anything else counts as 0. */
function read(value: unknown): Decimal {
  const [, sign, whole = '', fraction = '', exponent = '0'] = decimalPattern.exec(String(value ?? '').trim()) ?? []
  const units = BigInt(`${whole}${fraction}` || 0) * (sign === '-' ? -1n : 1n)
  const digits = fraction.length - Number(exponent)
  return digits < 0 ? { units: units * power(-digits), digits: 0 } : { units, digits }
}

function write({ units, digits }: Decimal): string {
  const text = String(units < 0n ? -units : units).padStart(digits + 1, '0')
  const pointIndex = text.length - digits
  return (units < 0n ? '-' : '') + text.slice(0, pointIndex) + (digits ? `.${text.slice(pointIndex)}` : '')
}

const scale = ({ units, digits }: Decimal, to: number): bigint => units * power(to - digits)

/**
 * Adds the integer parts exactly and rounds the sum of the fractions to `decimals`, half away from zero. With 0 `decimals`, it is cut off.
 */
function add(a: Decimal, b: Decimal, decimals: number): Decimal {
  const digits = Math.max(a.digits, b.digits, decimals)
  const one = power(digits)
  const [x, y] = [scale(a, digits), scale(b, digits)]
  if (decimals === 0) return { units: (x + y) / one, digits: 0 }
  const fraction = (x % one) + (y % one)
  const step = power(digits - decimals)
  const rounded = (fraction + (fraction < 0n ? -step : step) / 2n) / step
  return { units: (x / one + y / one) * power(decimals) + rounded, digits: decimals }
}

/** The sum of two decimals with exactly `decimals` digits after the point. */
export const sumBigNumber = (a: unknown, b: unknown, decimals: number | string = 0): string =>
  write(add(read(a), read(b), Number(decimals) || 0))

/** The sum of a column, rounded at every addition like on the server; without `decimals`, exact with all digits. */
export function sumColumn(values: Iterable<unknown>, decimals = 0): string {
  let total: Decimal = { units: 0n, digits: decimals }
  for (const value of values) {
    const next = read(value)
    total = add(total, next, decimals || Math.max(total.digits, next.digits))
  }
  return write(total)
}

/** The exact product of two decimals, with all their digits. */
export function multiply(a: unknown, b: unknown): string {
  const [x, y] = [read(a), read(b)]
  return write({ units: x.units * y.units, digits: x.digits + y.digits })
}

/** Maximum decimals of a price per piece. */
export const pieceDecimals = 6

/** A calculated value for display, rounded to at most `decimals`: 6 for a price per piece, 2 for an amount or an average. */
export const roundDecimals = (value: unknown, decimals = pieceDecimals): string =>
  (numAdd.numToStr(value).split('.')[1]?.length ?? 0) > decimals ? String(Number(sumBigNumber(value, 0, decimals))) : String(value ?? '')

export const numAdd = {
  /** The number in the last 15 characters before index `end` of an integer text. */
  getMidNum: (text: string, end: number): number => Number(text.slice(Math.max(0, end - 15), Math.max(0, end))),
  sumBigNumber,
  numToStr: (value: unknown): string => write(read(value)),
  bigNumAdd: (a: string, b: string): string => String(BigInt(a) + BigInt(b)),
  bigNumSub: (a: string, b: string): string => String(BigInt(a) - BigInt(b)),
  bigNumCompare: (a: string, b: string): number => Number(BigInt(a) > BigInt(b)) - Number(BigInt(a) < BigInt(b)),
}

/** 1234567.891 with two decimals as "1,234,567.89". */
export const addKbMark = (value: unknown, decimals = 0): string =>
  sumBigNumber(value, 0, decimals).replace(/(?<!\.\d*)\d(?=(\d{3})+(?!\d))/g, '$&,')
