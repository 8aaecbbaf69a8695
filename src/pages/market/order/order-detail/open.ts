/*
 * Opens the detail page of an order, passing only its id.
 */
import { openWith } from '@/shell/page-api'

export const showOrder = (id: string) => openWith('/pages/market/order/order-detail/index', { query: { id } })
