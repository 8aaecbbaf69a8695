import type { TradePaymentGroup } from '@/components/trading/order'
import { definePageApi } from '@/shell/page-api'

export const orderDetail = definePageApi<{ orderId: string }>('/pages/trading/order/order-detail')

/** Pays several deliveries together. "successSend": nothing is left to pay. */
export const tradeBill = definePageApi<TradePaymentGroup, { successSend: undefined }>('/pages/trading/order/bill')
