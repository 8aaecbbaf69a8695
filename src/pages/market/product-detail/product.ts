import type { SkuDetailVo, SpuDetailVo } from '@/http/groups/market'
import type { OrderType } from '@/http/groups/order'
import type { QuickAskParams } from '@/pages/bcenterbiz/mine/add-requirement/open'
import { pieceMoney, unitPrice } from '@/components/market/prices'
import { isDecimal } from '@/utils/decimal'

export const isPurchasable = ({ transactionType }: SpuDetailVo): boolean => transactionType?.key === 'CASH'
export const isService = ({ type }: SpuDetailVo): boolean => type?.key === 'SERVICE'

/** The variant that is shown first. */
export const defaultSku = (skus: readonly SkuDetailVo[]): SkuDetailVo | undefined => skus.findLast(({ isDefault }) => isDefault) ?? skus[0]

/** A variant is called by its values. */
export const nameOf = ({ specificationValueVoList }: SkuDetailVo): string =>
  (specificationValueVoList ?? []).map(({ specificationValue }) => specificationValue).join(' ')

/** One price, or the lowest and the highest; by quantity over all variants. */
export function pricesOf({ priceRuleType, skuDetailVoList = [] }: SpuDetailVo, sku: SkuDetailVo | undefined): string[] {
  const key = priceRuleType?.key
  if (key === 'LADDER') {
    const stages = skuDetailVoList.flatMap((it) => it.ladderPricingVoList ?? [])
    const prices = stages.flatMap(({ unitPrice: price }) => (isDecimal(price) ? Number(price) : []))
    return prices.length ? [pieceMoney(Math.min(...prices)), pieceMoney(Math.max(...prices))] : ['-']
  }
  return key === 'RANGE' ? [pieceMoney(sku?.startPrice), pieceMoney(sku?.endPrice)] : [pieceMoney(sku?.fixedPrice)]
}

/** What one piece of a variant costs while `chosen` of them are: at first as many as have to be bought. */
export function rowPrices({ priceRuleType }: SpuDetailVo, sku: SkuDetailVo, chosen: number): string[] {
  const key = priceRuleType?.key
  if (key === 'RANGE') return [pieceMoney(sku.startPrice), pieceMoney(sku.endPrice)]
  const minQuantity = Math.max(1, Math.min(...(sku.ladderPricingVoList ?? []).map(({ startQuantity }) => Number(startQuantity))))
  return [pieceMoney(unitPrice(key, sku, chosen || minQuantity))]
}

/** The enterprise that offers it; of what an expert offers it may be there, but empty. */
export const enterpriseOf = ({ enterpriseVo }: SpuDetailVo) => (enterpriseVo?.enterpriseId ? enterpriseVo : undefined)

export const orderTypeOf = (info: SpuDetailVo): OrderType => (!enterpriseOf(info) ? 'EXPERT' : isService(info) ? 'SERVICE' : 'GOODS')

/** Whom a question about the product goes to. */
export function inquiryParamsOf(info: SpuDetailVo): QuickAskParams {
  const { id, subcategoryId, subcategoryName, expertVo } = info
  const enterprise = enterpriseOf(info)
  const provider: QuickAskParams = enterprise
    ? { goodstype: 'enterprise', enterpriseId: enterprise.id, showName: enterprise.enterpriseName }
    : { goodstype: 'expert', expertId: expertVo?.id, showName: expertVo?.name }
  return { type: 'goods', id, subcategoryId, subcategoryName, ...provider }
}
