import { isDecimal, sumColumn } from '@/utils/decimal'

const simpleNumber = /^-?\d{1,9}(\.\d{1,6})?$/
/** Below this sum, adding one more number is exact. */
const maxExactSum = 2 ** 52

/**
 * A number in whole millionths, which add up a hundred times faster than decimals of any length. NaN if it doesn't fit, undefined for other
 * texts.
 */
export function unitsOf(value: string | number | null | undefined): number | undefined {
  const text = String(value ?? '').trim()
  // Most texts aren't numbers; checking the first character is faster than parsing.
  if (text.charCodeAt(0) > 57) return undefined
  if (simpleNumber.test(text)) return Math.round(Number(text) * 1e6)
  return isDecimal(text) ? NaN : undefined
}

/** The exact sum over some rows, if any has a number. `originalOf` returns the original of one that didn't fit. */
export function sumOf(rows: number[], units: (number | undefined)[], originalOf: (row: number) => unknown): string | undefined {
  const parts: unknown[] = []
  let sum = 0
  let isEmpty = true
  for (const row of rows) {
    const value = units[row]
    if (value === undefined) continue
    isEmpty = false
    if (Number.isNaN(value)) parts.push(originalOf(row))
    else sum += value
    if (Math.abs(sum) < maxExactSum) continue
    parts.push(`${sum}e-6`)
    sum = 0
  }
  return isEmpty ? undefined : sumColumn([...parts, `${sum}e-6`])
}
