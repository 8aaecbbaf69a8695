import type { TradePaymentGroup } from '@/components/trading/order'
import { definePageApi } from '@/shell/page-api'

export const orderDetail = definePageApi<{ orderId: string }>('/pages/trading/order/order-detail')

/** Pays several deliveries in one go. "successSend": there is nothing to pay any more. */
export const tradeBill = definePageApi<TradePaymentGroup, { successSend: undefined }>('/pages/trading/order/bill')
