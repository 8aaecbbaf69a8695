/** Splits a list into pages. */
export const inPages = <T>(list: readonly T[], pageSize: number): T[][] =>
  Array.from({ length: Math.ceil(list.length / pageSize) }, (_, i) => list.slice(i * pageSize, (i + 1) * pageSize))
