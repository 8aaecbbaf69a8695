/** The kind of places on the page. */
export type Kind = 'repair' | 'parking'

export const byGrade = 1
export const byDistance = 2
/** Empty if the user has cleared the sort order. */
export type SortOrder = typeof byGrade | typeof byDistance | ''
