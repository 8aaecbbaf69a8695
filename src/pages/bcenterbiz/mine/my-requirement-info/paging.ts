/** The page of recommendations after this one; after the last comes the first. */
export const pageAfter = (page: number, size: number, total: number): number => (page * size >= total ? 1 : page + 1)
