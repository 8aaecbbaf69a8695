import { quiet } from '@/http/endpoints'
import type { TradingOrder } from '@/http/groups/trading'

/** An order as it is at one moment, and what the user may do in the model. */
export interface OrderRecord {
  order: TradingOrder
  personRoleList: { name: string }[]
}

export async function loadOrder({ api }: HelperObject, systemid: string | undefined, id: string): Promise<OrderRecord> {
  const [personRoleList, order] = await Promise.all([
    api.trading.roleByIdentity({ systemid }, [], quiet),
    api.trading.getOrderDetail([id], quiet),
  ])
  return { order, personRoleList: personRoleList ?? [] }
}
