import type { MenuCategory } from '@/http/groups/market'
import { openWith } from '@/shell/opening'

/** Shows what a category of the market's menu offers in the chosen city. */
export const openSubMarket = (category: MenuCategory) => openWith('/pages/market/sub-market/index', { record: category })
