import type { MarketCategory } from '@/http/groups/market'

export const maxServiceTypes = 5

/** The selected service types in the order of the list; each name includes the category above it. */
export function chosenOf(categories: MarketCategory[], ids: ReadonlySet<string>): { ids: string[]; names: string[] } {
  const chosen = categories.flatMap(({ categoryName, secondSubcategoryList }) =>
    (secondSubcategoryList ?? [])
      .filter(({ categoryId }) => ids.has(categoryId))
      .map((type) => ({ id: type.categoryId, name: `${categoryName}_${type.categoryName}` })),
  )
  return { ids: chosen.map(({ id }) => id), names: chosen.map(({ name }) => name) }
}
