/** A sort option. The default order has only a name. */
export type SortOption = {
  name: string
  /** Unique name of the field. */
  un?: string
  /** Ascending. */
  asc?: boolean
}
