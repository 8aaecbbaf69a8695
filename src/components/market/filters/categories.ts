import type { MarketCategory } from '@/http/groups/market'

/** Finds a category by its id: its first-level category, and the category itself, which may be the same one. */
export function categoryPathOf(categories: MarketCategory[], id: string): { first?: MarketCategory; choice?: MarketCategory } {
  if (!id) return {}
  for (const first of categories) {
    const choice = [first, ...(first.secondSubcategoryList ?? [])].find(({ categoryId }) => categoryId === id)
    if (choice) return { first, choice }
  }
  return {}
}
