type Fields = Record<string, unknown>

export const isRecord = (value: unknown): value is Fields => {
  if (value === null || typeof value !== 'object') return false
  const base = Object.getPrototypeOf(value)
  return base === Object.prototype || base === null
}

/** A deep copy of records and lists, including named properties of a list. Files, functions and class instances are not copied. */
export function deepClone<T>(value: T, copies = new Map<unknown, unknown>()): T {
  if (value instanceof Date) return new Date(value) as T
  if (!Array.isArray(value) && !isRecord(value)) return value
  if (copies.has(value)) return copies.get(value) as T
  const copy = (Array.isArray(value) ? [] : {}) as Fields
  copies.set(value, copy)
  for (const [name, entry] of Object.entries(value)) if (name !== '__proto__') copy[name] = deepClone(entry, copies)
  return copy as T
}

/** A new record with the fields of both. Nested records are merged; else the value of `source` wins. */
export function deepMerge<A extends object, B extends object>(target: A, source: B): A & B {
  const merged = deepClone(target) as Fields
  for (const [name, value] of Object.entries(source)) {
    if (name === '__proto__') continue
    const old = merged[name]
    merged[name] = isRecord(old) && isRecord(value) ? deepMerge(old, value) : deepClone(value)
  }
  return merged as A & B
}
