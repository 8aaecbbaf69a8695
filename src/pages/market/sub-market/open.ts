import type { MenuCategory } from '@/http/groups/market'
import { doorTo } from '@/shell/opening'

export const subMarket = doorTo<MenuCategory>('/pages/market/sub-market/index')

/** Shows what a category of the market's menu offers in the chosen city. */
export const openSubMarket = (category: MenuCategory) => subMarket.open(category)
