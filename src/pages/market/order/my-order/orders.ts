/*
 * Supplies the filter choices for a list of market orders and loads one page of it. `findOrders`
 * takes the chosen keys with a page number and size and sends them as one flat query.
 */
import { pageOf, type PageRequest } from '@/components/kolt-paging/paged-list'
import { asJson, quiet } from '@/http/endpoints'
import type { MarketOrderStatus, OrderType } from '@/http/groups/order'

export const statuses: { key: MarketOrderStatus | ''; name: string }[] = [
  { key: '', name: '全部' },
  { key: 'TO_BE_PAY', name: '待支付' },
  { key: 'UNDER_WAY', name: '进行中' },
  { key: 'TO_BE_SETTLED', name: '待结算' },
  { key: 'ENDED', name: '已完成' },
  { key: 'CANCELLED', name: '已取消' },
]

/**
 * There is no entry for all types, because `findOrders` sends a type with each request.
 */
export const types: { key: OrderType; name: string }[] = [
  { key: 'SERVICE', name: '服务订单' },
  { key: 'GOODS', name: '商品订单' },
  { key: 'EXPERT', name: '专家订单' },
]

export interface OrderQuery {
  type: { key: string }
  /** An empty key selects all. */
  status: { key: string }
  vagueSearch?: string
}

export async function findOrders({ api }: HelperObject, { type, status, vagueSearch }: OrderQuery, { num, size }: PageRequest) {
  // An empty status or search text is left out, not sent as an empty string.
  const query = {
    pageSize: size,
    pageNum: num,
    type: type.key,
    ...(status.key && { status: status.key }),
    ...(vagueSearch && { vagueSearch }),
  }
  return pageOf(await api.order.getOrderList(query, [], quiet, asJson))
}
