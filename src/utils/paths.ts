type Fields = Record<string, unknown>

const unsafe = new Set(['__proto__', 'constructor', 'prototype'])

export const jsutils = {
  /** Sets the value at a dotted path, creates missing records, and returns the record that contains the last name. */
  setObjByPath(record: Fields | null | undefined, path: string | null | undefined, value: unknown): Fields {
    let parent = record ?? {}
    const names = path?.trim() ? path.split('.') : []
    const last = names.pop()
    if (last === undefined || [...names, last].some((name) => unsafe.has(name))) return parent
    for (const name of names) parent = (parent[name] ||= {}) as Fields
    parent[last] = value
    return parent
  },
  /** `getNested(record, 'a.b')` or `getNested(record, 'a', 'b')`; ends at the first empty value. */
  getNested<T = any>(record: unknown, ...names: (string | number)[]): T | undefined {
    if (names.length === 1 && typeof names[0] === 'string') {
      const path = names[0].trim().split('.')
      if (path.length < 2) return undefined
      names = path
    }
    let value = record
    for (const name of names) {
      if (!value) break
      value = (value as Fields)[name]
    }
    return value as T
  },
}
