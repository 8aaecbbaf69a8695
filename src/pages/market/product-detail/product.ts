import type { SkuDetailVo, SpuDetailVo } from '@/http/groups/market'
import type { OrderType } from '@/http/groups/order'
import type { QuickAskParams } from '@/pages/bcenterbiz/mine/add-requirement/open'
import { formatPiecePrice, unitPrice } from '@/components/market/prices'
import { isDecimal } from '@/utils/decimal'

export const isPurchasable = ({ transactionType }: SpuDetailVo): boolean => transactionType?.key === 'CASH'
export const isService = ({ type }: SpuDetailVo): boolean => type?.key === 'SERVICE'

/** The variant that is shown first. */
export const defaultSku = (skus: readonly SkuDetailVo[]): SkuDetailVo | undefined => skus.findLast(({ isDefault }) => isDefault) ?? skus[0]

/** A variant is named by the values of its specifications. */
export const nameOf = ({ specificationValueVoList }: SkuDetailVo): string =>
  (specificationValueVoList ?? []).map(({ specificationValue }) => specificationValue).join(' ')

/** One price, or the lowest and the highest. Prices by quantity cover all variants. */
export function pricesOf({ priceRuleType, skuDetailVoList = [] }: SpuDetailVo, sku: SkuDetailVo | undefined): string[] {
  const key = priceRuleType?.key
  if (key === 'LADDER') {
    const stages = skuDetailVoList.flatMap((it) => it.ladderPricingVoList ?? [])
    const prices = stages.flatMap(({ unitPrice: price }) => (isDecimal(price) ? Number(price) : []))
    return prices.length ? [formatPiecePrice(Math.min(...prices)), formatPiecePrice(Math.max(...prices))] : ['-']
  }
  return key === 'RANGE' ? [formatPiecePrice(sku?.startPrice), formatPiecePrice(sku?.endPrice)] : [formatPiecePrice(sku?.fixedPrice)]
}

/** Unit price of a variant if `chosen` pieces are selected. If none are, the price for the minimum quantity. */
export function rowPrices({ priceRuleType }: SpuDetailVo, sku: SkuDetailVo, chosen: number): string[] {
  const key = priceRuleType?.key
  if (key === 'RANGE') return [formatPiecePrice(sku.startPrice), formatPiecePrice(sku.endPrice)]
  const minQuantity = Math.max(1, Math.min(...(sku.ladderPricingVoList ?? []).map(({ startQuantity }) => Number(startQuantity))))
  return [formatPiecePrice(unitPrice(key, sku, chosen || minQuantity))]
}

/** The enterprise that offers the product. For an expert's product the server may send an empty one. */
export const enterpriseOf = ({ enterpriseVo }: SpuDetailVo) => (enterpriseVo?.enterpriseId ? enterpriseVo : undefined)

export const orderTypeOf = (info: SpuDetailVo): OrderType => (!enterpriseOf(info) ? 'EXPERT' : isService(info) ? 'SERVICE' : 'GOODS')

/** The parameters of an inquiry to the product's provider. */
export function inquiryParamsOf(info: SpuDetailVo): QuickAskParams {
  const { id, subcategoryId, subcategoryName, expertVo } = info
  const enterprise = enterpriseOf(info)
  const provider: QuickAskParams = enterprise
    ? { goodstype: 'enterprise', enterpriseId: enterprise.id, showName: enterprise.enterpriseName }
    : { goodstype: 'expert', expertId: expertVo?.id, showName: expertVo?.name }
  return { type: 'goods', id, subcategoryId, subcategoryName, ...provider }
}
