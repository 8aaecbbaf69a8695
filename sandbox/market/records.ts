import type { MarketExpertRecord, MarketGoodsRecord, MarketServiceRecord, Recommended } from '../../src/http/groups/market'
import type { World } from '../core'
import { catalogue } from './catalogue'
import type { Entry, Expert, Product } from './entries'

/* Records of the catalogue in the format of the API. */

const fewest = (prices: (number | undefined)[]): number => Math.min(...prices.filter((price) => price !== undefined))

export const asService = ({ detail, seller }: Product): MarketServiceRecord => {
  const { id, name, images, priceRuleType, skuDetailVoList: variants } = detail
  const price =
    priceRuleType.key === 'FIXED'
      ? { price: fewest(variants.map(({ fixedPrice }) => fixedPrice)) }
      : {
          startPrice: fewest(
            variants.flatMap((it) => [it.startPrice, ...(it.ladderPricingVoList ?? []).map(({ unitPrice }) => unitPrice)]),
          ),
        }
  return { id, name, image: images[0]!, enterpriseName: seller.name, priceRuleType, ...price }
}

export const asGoods = ({ detail, seller }: Product): MarketGoodsRecord => {
  const { id, name, images, priceRuleType, unit, skuDetailVoList: variants } = detail
  // The price of a single piece; the card says that larger quantities cost less.
  const price = fewest(variants.map((it) => it.fixedPrice ?? it.startPrice ?? it.ladderPricingVoList?.[0]?.unitPrice))
  return { id, name, image: images[0]!, enterpriseName: seller.name, price, unit, priceRuleType }
}

export const asExpert = ({ detail: { id, name, picture, score, turnover, subcategoryNames } }: Expert): MarketExpertRecord => ({
  id,
  name,
  picture,
  score,
  turnover,
  subcategoryNames,
})

/** Products in the same city, those with the most common categories first. */
export function recommended(world: World, { city, categories }: Pick<Entry, 'city' | 'categories'>, without = ''): Recommended {
  const kinship = (product: Product) => [...product.categories].filter((id) => categories.has(id)).length
  const near = catalogue(world)
    .products.filter((it) => it.city === city && it.id !== without)
    .sort((a, b) => kinship(b) - kinship(a))
  const own = near.filter(({ seller }) => seller.kind === 'enterprise')
  return {
    recommendServiceVoList: own
      .filter(({ trade }) => trade === 'service')
      .slice(0, 3)
      .map(asService),
    recommendGoodsVoList: own
      .filter(({ trade }) => trade === 'goods')
      .slice(0, 2)
      .map(asGoods),
    recommendExpertServiceVoList: near
      .filter(({ seller }) => seller.kind === 'expert')
      .slice(0, 1)
      .map(asService),
  }
}
