import { quiet } from '@/http/endpoints'
import type { TradingOrder } from '@/http/groups/trading'
import { asSeen } from '@/sending/as-seen'
import type { Check } from '@/sending/deliver'

/** For a step that one person takes for all: it goes out only if nobody has taken it meanwhile. */
export const ifUntaken = ({ api }: HelperObject, orderId: string, isUntaken: (order: TradingOrder) => boolean, words: string): Check =>
  asSeen({ now: true, read: async () => isUntaken(await api.trading.getOrderDetail([orderId], quiet)), words })
