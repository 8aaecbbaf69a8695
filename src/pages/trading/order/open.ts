import type { TradePaymentGroup } from '@/components/trading/order'
import { doorTo } from '@/shell/opening'

export const orderDetail = doorTo<{ orderId: string }>('/pages/trading/order/order-detail')

/** Pays several deliveries in one go. "successSend": there is nothing to pay any more. */
export const tradeBill = doorTo<TradePaymentGroup, { successSend: undefined }>('/pages/trading/order/bill')
