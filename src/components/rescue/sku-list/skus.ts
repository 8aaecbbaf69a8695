import type { RescueSku } from '@/http/groups/rescue'

/** Packages and single items have ids of their own. */
export const skuKey = ({ mealItemId, single }: RescueSku): string => (single ? `single ${single.skuId}` : `meal ${mealItemId}`)

/** How many of an entry can be had; services have no end. */
export const stockOf = ({ single, mealSkuInfos }: RescueSku): number => {
  const goods = (single ? [single] : (mealSkuInfos ?? [])).filter(({ skuType }) => skuType === 'GOODS')
  return Math.min(...goods.map(({ stock }) => stock || 0))
}
