/*
 * Defines the sub-market page and opens it with the category that it receives.
 */
import type { MenuCategory } from '@/http/groups/market'
import { definePageApi } from '@/shell/page-api'

export const subMarket = definePageApi<MenuCategory>('/pages/market/sub-market/index')

export const openSubMarket = (category: MenuCategory) => subMarket.open(category)
