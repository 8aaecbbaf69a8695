import { isNothing } from '@/utils/checks'

/** The input "12.50" may return as a number. */
const isSameValue = (a: unknown, b: unknown): boolean =>
  typeof a === 'number' || typeof b === 'number' ? Number(a) === Number(b) : String(a) === String(b)

/** Whether everything in `expected` was saved; a server may add values, and send numbers as texts. */
export function containsValues(stored: unknown, expected: unknown): boolean {
  if (isNothing(expected) || isNothing(stored)) return isNothing(expected) && isNothing(stored)
  if (typeof expected !== 'object') return isSameValue(stored, expected)
  if (typeof stored !== 'object') return false
  if (Array.isArray(expected) && expected.length !== (stored as unknown[]).length) return false
  return Object.entries(expected!).every(([name, it]) => containsValues((stored as Record<string, unknown>)[name], it))
}

/** Deep equality; an empty value equals a missing one. */
export function isEqual(a: any, b: any): boolean {
  if (isNothing(a) || isNothing(b)) return isNothing(a) && isNothing(b)
  if (typeof a === 'object' && typeof b === 'object') return Object.keys({ ...a, ...b }).every((name) => isEqual(a[name], b[name]))
  return isSameValue(a, b)
}
