/** What is looked for near the phone. */
export type Kind = 'repair' | 'parking'

export const byGrade = 1
export const byDistance = 2
/** The order of the list; empty when the user has cleared his choice. */
export type SortOrder = typeof byGrade | typeof byDistance | ''
