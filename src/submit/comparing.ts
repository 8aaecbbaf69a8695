import { isNothing } from '@/utils/checks'

/** "12.50", as somebody has typed it, may come back as a number. */
const isSameValue = (a: unknown, b: unknown): boolean =>
  typeof a === 'number' || typeof b === 'number' ? Number(a) === Number(b) : String(a) === String(b)

/** All that was given stands there; a server may add to it, and send numbers as text. */
export function hasAll(there: unknown, given: unknown): boolean {
  if (isNothing(given) || isNothing(there)) return isNothing(given) && isNothing(there)
  if (typeof given !== 'object') return isSameValue(there, given)
  if (typeof there !== 'object') return false
  if (Array.isArray(given) && given.length !== (there as unknown[]).length) return false
  return Object.entries(given!).every(([name, it]) => hasAll((there as Record<string, unknown>)[name], it))
}

/** Both hold the same; what is empty may be missing. */
export function isSame(a: any, b: any): boolean {
  if (isNothing(a) || isNothing(b)) return isNothing(a) && isNothing(b)
  if (typeof a === 'object' && typeof b === 'object') return Object.keys({ ...a, ...b }).every((name) => isSame(a[name], b[name]))
  return isSameValue(a, b)
}
