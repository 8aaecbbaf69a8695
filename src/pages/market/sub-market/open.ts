import type { MenuCategory } from '@/http/groups/market'
import { definePageApi } from '@/shell/page-api'

export const subMarket = definePageApi<MenuCategory>('/pages/market/sub-market/index')

/** Shows what a category of the market's menu offers in the chosen city. */
export const openSubMarket = (category: MenuCategory) => subMarket.open(category)
