/** The next page of recommendations; the first one follows the last. */
export const pageAfter = (page: number, size: number, total: number): number => (page * size >= total ? 1 : page + 1)
