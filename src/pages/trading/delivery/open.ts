import type { Counterpart } from '@/components/trading/order'
import type { OrderTechnology, TradingDelivery } from '@/http/groups/trading'
import { definePageApi } from '@/shell/page-api'

interface PageEvents {
  successSend: undefined
}

/** The factory announces a delivery; earlier ones reduce the remaining quantities. */
export const deliveryApply = definePageApi<
  { orderId: string; technologyList: OrderTechnology[]; processInfoVOList: TradingDelivery[] },
  PageEvents
>('/pages/trading/delivery/apply')

/** The customer confirms a delivery; `address` is that of the previous one. */
export const deliveryConfirm = definePageApi<{ orderId: string; deliveryId: string; address?: string }, PageEvents>(
  '/pages/trading/delivery/confirm',
)

/** The customer rates the quality of a delivery. */
export const deliveryQuality = definePageApi<
  { orderId: string; deliveryId: string; enterpriseInfo: Counterpart; obj: TradingDelivery },
  PageEvents
>('/pages/trading/delivery/quality')
