import type { Recommendation } from '@/http/groups/rescue'
import { definePageApi } from '@/shell/page-api'

export const shopDoor = definePageApi<Recommendation>('/pages/rescue/detail/index', 'getCardInfo')

export const showShop = (shop: Recommendation) => shopDoor.open(shop, {}, { id: shop.id })
