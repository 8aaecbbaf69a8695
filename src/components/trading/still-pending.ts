import { quiet } from '@/http/endpoints'
import type { TradingOrder } from '@/http/groups/trading'
import { ifUnchanged } from '@/submit/if-unchanged'
import type { Check } from '@/submit/submit-and-verify'

/** For a step that can be done only once: checks before the submit that no colleague has done it. */
export const ifStillPending = (
  { api }: HelperObject,
  orderId: string,
  isPending: (order: TradingOrder) => boolean,
  message: string,
): Check => ifUnchanged({ expected: true, read: async () => isPending(await api.trading.getOrderDetail([orderId], quiet)), message })
