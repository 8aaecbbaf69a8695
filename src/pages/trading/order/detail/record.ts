/*
 * Fetches one order and the roles for a `systemid`, and returns the order only after it has passed
 * through `nameRows`.
 */
import { nameRows } from '@/components/trading/row-names'
import type { ApiCallOptions } from '@/http/endpoints'
import type { TradingOrder } from '@/http/groups/trading'

/** An order, and the user's roles in the trade model. */
export interface OrderRecord {
  order: TradingOrder
  personRoleList: { name: string }[]
}

export async function loadOrder(
  { api }: HelperObject,
  systemid: string | undefined,
  id: string,
  options: ApiCallOptions,
): Promise<OrderRecord> {
  // Neither request needs the other's result, so both run at once; if either fails, the load
  // rejects.
  const [personRoleList, order] = await Promise.all([
    api.trading.roleByIdentity({ systemid }, [], options),
    api.trading.getOrderDetail([id], options),
  ])
  return { order: nameRows(order), personRoleList }
}
