/*
 * Describes a purchase and supplies two callbacks to look up its order: `rows` reads up to 20
 * orders of the type, and `matches` compares one with the purchase.
 */
import { background } from '@/http/endpoints'
import type { MarketOrderRow, OrderType } from '@/http/groups/order'
import type { FindCreated } from '@/submit/submit-and-verify'

export interface Purchase {
  list: { skuId: string; quantity: number }[]
  /** The total that the user has seen. */
  amount?: string
}

const valuesOf = ({ skuSpecifications }: { skuSpecifications: { value: string }[] }) =>
  (skuSpecifications ?? []).map(({ value }) => value).join('\n')

/** Finds the order of a purchase whose response was lost, by its variants, quantities and total. */
export const findCreatedOrder = ({ order }: HelperObject['api'], type: OrderType): FindCreated<Purchase, MarketOrderRow> => ({
  rows: async () => (await order.getOrderList({ type, pageNum: 1, pageSize: 20 }, [], background))?.records ?? [],
  async matches({ id, amount, skuVOList: skus = [] }, purchase) {
    // Compares what the row already holds, so that details are requested only for likely orders.
    // Without `amount` the total is NaN, which equals nothing, so no row matches.
    if (Number(amount) !== Number(purchase.amount) || skus.length !== purchase.list.length) return false
    const { goodsList = [] } = await order.getOrderDetail([id], background)
    return purchase.list.every(({ skuId, quantity }) => {
      const sku = skus.find((it) => it.id === skuId)
      // Goods are tied to variants by their specification values, in the same order.
      return sku && goodsList.some((goods) => Number(goods.num) === quantity && valuesOf(goods) === valuesOf(sku))
    })
  },
})
