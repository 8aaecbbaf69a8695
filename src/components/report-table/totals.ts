import { sumBigNumber } from '@/utils/decimal'

/** Ten thousand of them add up exactly. */
const most = 9e11

/** A number in whole cents, which add up a hundred times as fast as decimals of any length; NaN when it doesn't fit. Other texts have none. */
export function centsOf(given: string | number | null | undefined): number | undefined {
  const value = typeof given === 'number' ? String(given) : given
  // Most texts are no numbers; a look at the first character is quicker than to read them as one.
  if (!value || value.charCodeAt(0) > 57) return undefined
  const cents = Number(value) * 100
  if (Number.isNaN(cents)) return undefined
  const whole = Math.round(cents)
  // What lies between two cents is rounded by the sum, "1e3" and "0x1" are read by it.
  return Math.abs(whole) < most && Math.abs(cents - whole) < 0.49 && !(value.charCodeAt(1) > 57) ? whole : NaN
}

/** The sum of whole cents and of what didn't fit, with two decimals. */
export function sumOf(cents: number, others: (string | null | undefined)[]): string {
  const digits = String(Math.abs(cents)).padStart(3, '0')
  const sum = `${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
  return others.reduce<string>((all, value) => sumBigNumber(all, value, 2), sum)
}
