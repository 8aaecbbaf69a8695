/*
 * Opens the page of a recommended shop with the whole recommendation and its id.
 */
import type { Recommendation } from '@/http/groups/rescue'
import { definePageApi } from '@/shell/page-api'

export const shopPage = definePageApi<Recommendation>('/pages/rescue/detail/index', 'getCardInfo')

export const showShop = (shop: Recommendation) => shopPage.open(shop, {}, { id: shop.id })
