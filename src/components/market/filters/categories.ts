import type { MarketCategory } from '@/http/groups/market'

/** Where the chosen id stands in the tree: a first-level entry, and the entry itself, which may be the same. */
export function categoryPathOf(categories: MarketCategory[], id: string): { first?: MarketCategory; choice?: MarketCategory } {
  if (!id) return {}
  for (const first of categories) {
    const choice = [first, ...(first.secondSubcategoryList ?? [])].find(({ categoryId }) => categoryId === id)
    if (choice) return { first, choice }
  }
  return {}
}
