/*
 * Reduces products and experts of the catalogue to the short records shown in lists, and chooses
 * recommendations for an entry from its city. `recommendationsFor` ranks the products by shared
 * categories and passes the best of them through the same converters that serve plain lists. The
 * catalogue itself is only read.
 */
import type { MarketExpertRecord, MarketGoodsRecord, MarketServiceRecord, Recommended } from '../../src/http/groups/market'
import type { World } from '../core'
import { catalogue } from './catalogue'
import type { Entry, Expert, Product } from './entries'

/* Records of the catalogue in the format of the API. */

const lowestPrice = (prices: (number | undefined)[]): number => Math.min(...prices.filter((price) => price !== undefined))

/**
 * The price field depends on the rule: `price` for a fixed price, otherwise `startPrice`, the
 * lowest amount at which the product can be had.
 */
export const asService = ({ detail, seller }: Product): MarketServiceRecord => {
  const { id, name, images, priceRuleType, skuDetailVoList: variants } = detail
  // Range and ladder prices share one branch, since `lowestPrice` drops the undefined ones. A
  // ladder of 100, 92 and 85 gives a start price of 85. A product needs at least one variant with
  // a price, as the minimum of nothing is Infinity.
  const price =
    priceRuleType.key === 'FIXED'
      ? { price: lowestPrice(variants.map(({ fixedPrice }) => fixedPrice)) }
      : {
          startPrice: lowestPrice(
            variants.flatMap((it) => [it.startPrice, ...(it.ladderPricingVoList ?? []).map(({ unitPrice }) => unitPrice)]),
          ),
        }
  return { id, name, image: images[0]!, enterpriseName: seller.name, priceRuleType, ...price }
}

/**
 * Unlike `asService`, puts the amount in `price` whatever the rule, and takes the first ladder
 * step: 100 for a ladder of 100, 92 and 85.
 */
export const asGoods = ({ detail, seller }: Product): MarketGoodsRecord => {
  const { id, name, images, priceRuleType, unit, skuDetailVoList: variants } = detail
  // The price of a single piece; the card says that larger quantities cost less.
  const price = lowestPrice(variants.map((it) => it.fixedPrice ?? it.startPrice ?? it.ladderPricingVoList?.[0]?.unitPrice))
  return { id, name, image: images[0]!, enterpriseName: seller.name, price, unit, priceRuleType }
}

/**
 * The record shares the `subcategoryNames` array with the expert's detail, so it must not be
 * modified.
 */
export const asExpert = ({ detail: { id, name, picture, score, turnover, subcategoryNames } }: Expert): MarketExpertRecord => ({
  id,
  name,
  picture,
  score,
  turnover,
  subcategoryNames,
})

/** Products in the same city, those with the most common categories first. */
export function recommendationsFor(world: World, { city, categories }: Pick<Entry, 'city' | 'categories'>, excludedId = ''): Recommended {
  // A product carries its menu, top category and subcategory, so two products have up to three ids
  // in common.
  const countCommonCategories = (product: Product) => [...product.categories].filter((id) => categories.has(id)).length
  // `filter` returns a new array, so sorting it leaves the catalogue's order alone. The sort is
  // stable: products with equal counts stay in catalogue order.
  const productsInCity = catalogue(world)
    .products.filter((it) => it.city === city && it.id !== excludedId)
    .sort((a, b) => countCommonCategories(b) - countCommonCategories(a))
  // Products of enterprises fill the first two lists, while those of experts appear only in the
  // third.
  const enterpriseProducts = productsInCity.filter(({ seller }) => seller.kind === 'enterprise')
  // Each list is cut after ranking, so it holds the closest matches; it is shorter or empty if the
  // city has too few.
  return {
    recommendServiceVoList: enterpriseProducts
      .filter(({ trade }) => trade === 'service')
      .slice(0, 3)
      .map(asService),
    recommendGoodsVoList: enterpriseProducts
      .filter(({ trade }) => trade === 'goods')
      .slice(0, 2)
      .map(asGoods),
    recommendExpertServiceVoList: productsInCity
      .filter(({ seller }) => seller.kind === 'expert')
      .slice(0, 1)
      .map(asService),
  }
}
