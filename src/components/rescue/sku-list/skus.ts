import type { RescueSku } from '@/http/groups/rescue'

/** Packages and single items have separate ids. */
export const skuKey = ({ mealItemId, single }: RescueSku): string => (single ? `single ${single.skuId}` : `meal ${mealItemId}`)

/** Available quantity; infinite for services. */
export const stockOf = ({ single, mealSkuInfos }: RescueSku): number => {
  const goods = (single ? [single] : (mealSkuInfos ?? [])).filter(({ skuType }) => skuType === 'GOODS')
  return Math.min(...goods.map(({ stock }) => stock || 0))
}
