import type { Recommendation } from '@/http/groups/rescue'
import { doorTo } from '@/shell/opening'

export const shopDoor = doorTo<Recommendation>('/pages/rescue/detail/index', 'getCardInfo')

export const showShop = (shop: Recommendation) => shopDoor.open(shop, {}, { id: shop.id })
