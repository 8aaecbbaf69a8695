/** What is looked for near the phone. */
export type Kind = 'repair' | 'parking'

export const best = 1
export const nearest = 2
/** The order of the list; empty when the user has cleared his choice. */
export type Order = typeof best | typeof nearest | ''
