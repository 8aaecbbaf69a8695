/** What a list can be sorted by; its own order has only a name. */
export type SortOption = {
  name: string
  /** The field's unique name. */
  un?: string
  /** From the smallest up. */
  asc?: boolean
}
