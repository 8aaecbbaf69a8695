/*
 * Turns a status filter, a search text and a page request into one order list call, and its answer
 * into rows with a total.
 */
import { pageOf, type PageRequest } from '@/components/kolt-paging/paged-list'
import { asJson, quiet } from '@/http/endpoints'
import type { TradeStatus, TradingOrderRow } from '@/http/groups/trading'
import type { TradingEnterprise } from '@/store'

interface OrderQuery {
  /** 0 for all. */
  status?: TradeStatus | 0
  vagueSearch?: string
}

/** The orders of an enterprise, as customer or as factory. */
export async function findOrders(
  { api }: HelperObject,
  { id: enterpriseId, enterpriseType: type }: TradingEnterprise,
  { status, vagueSearch }: OrderQuery,
  { num, size }: PageRequest,
): Promise<{ rows: TradingOrderRow[]; total: number }> {
  // Status 0 and a missing status are both sent as ''. An empty `vagueSearch` is still sent; only
  // undefined leaves the key out.
  const body = { productType: 1, enterpriseId, orderStatus: status || '', type, ...(vagueSearch !== undefined && { vagueSearch }) }
  return pageOf(await api.trading.getOrderList(body, [num, size], quiet, asJson))
}
