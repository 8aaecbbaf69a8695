/*
 * Turns a buyer's chosen variants into the data of a new order and takes the quantities out of
 * stock. The checks come first and rely on `refuse` not returning. The lines are then priced, and
 * only after that is the stock reduced, so a refusal leaves it untouched. The same stock step, run
 * backwards, is handed over with the order for a cancellation.
 */
import { totalPrice, isDivisible, unitPrice } from '../../src/components/market/prices'
import type { SkuDetailVo } from '../../src/http/groups/market'
import { sumColumn } from '../../src/utils/decimal'
import { refuse, type World } from '../core'
import { findVariant } from '../market/catalogue'
import type { Enterprise, Expert, Product } from '../market/entries'
import type { Person } from '../records'
import type { NewOrder, OrderedGoods, Provider } from './order'

const providerOf = (seller: Enterprise | Expert): Provider => ({
  name: seller.name,
  enterpriseId: seller.kind === 'enterprise' ? seller.detail.enterpriseVO.enterpriseId : undefined,
  location: seller.address,
})

/** A variant as a row of an order. `price` is the agreed price if the product has no fixed one. */
export function goodsOf({ detail }: Product, variant: SkuDetailVo, num: number, price?: number): OrderedGoods {
  const rule = detail.priceRuleType.key
  // An agreed price wins even if the variant has its own. Without either, the goods can't be
  // ordered.
  const finalPrice = price ?? Number(unitPrice(rule, variant, num) ?? refuse('该商品需咨询后购买'))
  return {
    skuId: variant.id,
    pic: variant.picture || detail.images[0]!,
    subcategory: detail.subcategoryName.replace('_', ' / '),
    name: detail.name,
    skuSpecifications: variant.specificationValueVoList.map(({ specificationId, specificationValue }) => ({
      id: specificationId,
      name: detail.specificationVoList.find((it) => it.specificationId === specificationId)?.specificationName ?? '',
      value: specificationValue,
    })),
    price: finalPrice,
    num,
    unit: detail.unit,
    sellingPrice: finalPrice,
    amount: price === undefined ? Number(totalPrice(rule, [[variant, num]])) : Math.round(price * num * 100) / 100,
  }
}

/** Goods are paid at once, services before and after the work. */
const stagesFor = ({ trade }: Product) =>
  trade === 'goods'
    ? [{ name: '货到验收', rate: 100 }]
    : [
        { name: '服务启动', rate: 40 },
        { name: '成果验收', rate: 60 },
      ]

/** The data of an order for the selected variants at the current price. Reduces the stock of goods. */
export function purchase(world: World, buyer: Person, choice: { skuId: string; quantity: number }[]): NewOrder {
  if (!choice.length) refuse('请选择商品规格和数量')
  const lines = choice.map(({ skuId, quantity }) => ({ ...findVariant(world, skuId), quantity }))
  const { product } = lines[0]!
  // Compares objects, not ids, so `findVariant` has to return the same product object for all its
  // variants.
  if (lines.some((line) => line.product !== product)) refuse('请分别下单')
  // The stock check below looks at one line at a time. With 5 in stock, two lines of 3 for the
  // same variant would both pass.
  if (new Set(choice.map(({ skuId }) => skuId)).size < choice.length) refuse('商品规格重复')
  if (product.detail.transactionType.key !== 'CASH') refuse('该商品需咨询后购买')
  for (const { variant, quantity } of lines) {
    const isAllowedQuantity = Number.isInteger(quantity) || isDivisible(product.detail.skuDetailVoList)
    // Written as `!(quantity > 0)` so that NaN is refused too, besides zero and negative numbers.
    if (!isAllowedQuantity || !(quantity > 0)) refuse('购买数量不正确')
    if (quantity > variant.quantity)
      refuse(variant.quantity ? `库存不足，仅剩 ${variant.quantity} ${product.detail.unit.name}` : '商品已售罄')
  }
  const goods = lines.map(({ variant, quantity }) => goodsOf(product, variant, quantity))
  // Changes the variants of the world in place. With 10 in stock and 3 ordered, -1 leaves 7 and 1
  // brings back 10; services keep their quantity.
  const changeStock = (sign: 1 | -1) => {
    if (product.trade === 'goods')
      for (const { variant, quantity } of lines) variant.quantity = Number(sumColumn([variant.quantity, sign * quantity]))
  }
  changeStock(-1)
  return {
    buyer,
    type: product.seller.kind === 'expert' ? 'EXPERT' : product.trade === 'goods' ? 'GOODS' : 'SERVICE',
    name: product.detail.name,
    provider: providerOf(product.seller),
    goods,
    stages: stagesFor(product),
    cityCode: product.city,
    onCancel: () => changeStock(1),
  }
}
