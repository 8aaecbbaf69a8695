/** A long list in pieces, one for each page. */
export const inPages = <T>(list: readonly T[], pageSize: number): T[][] =>
  Array.from({ length: Math.ceil(list.length / pageSize) }, (_, i) => list.slice(i * pageSize, (i + 1) * pageSize))
