/*
 * Assembles the sellers and products of a world and looks them up by id. Sellers are created
 * before products, because each product holds a reference to its seller. Enterprise offers are
 * matched to a firm by city and top category, while experts carry their own offers.
 * `fillCatalogue` appends to the same product list that the finders search, so its copies can be
 * found like the rest.
 */
import type { SkuDetailVo } from '../../src/http/groups/market'
import { ensureFound, perWorld, refuse, type World } from '../core'
import { picture } from '../pictures'
import { pick } from '../sample'
import { codeOf } from './cities'
import type { Enterprise, Expert, Product } from './entries'
import { goods, services } from './goods'
import { findSubcategory, toProduct } from './products'
import { enterprises, experts, toEnterprise, toExpert } from './sellers'

export interface Catalogue {
  enterprises: Enterprise[]
  experts: Expert[]
  /**
   * Services come first, then goods, then the experts' products; the evaluations are derived from
   * this position.
   */
  products: Product[]
}

/** All sellers and products of the market. Orders reduce the stock of the products. */
export const catalogue = perWorld((): Catalogue => {
  const firms = Object.entries(enterprises).map(([name, text], i) => toEnterprise(name, text, i))
  const people = Object.entries(experts).map(([name, about], i) => toExpert(name, about, i))
  const products: Product[] = []
  for (const [prefix, offers] of [
    ['ms', services],
    ['mg', goods],
  ] as const) {
    // Restarts for each prefix, giving `ms1`, `ms2` … and `mg1`, `mg2` …. A row inserted in the
    // middle renumbers those after it.
    let count = 0
    for (const [cityName, rowsBySubcategory] of Object.entries(offers))
      for (const [subcategoryName, rows] of Object.entries(rowsBySubcategory)) {
        const [topCategory] = findSubcategory(subcategoryName)
        // The third space-separated word of an enterprise's text has to contain the top category's
        // name, and the firm has to be in the offer's city.
        const sellers = firms.filter(
          ({ name, city }) => city === codeOf(cityName) && enterprises[name]!.split(' ')[2]!.includes(topCategory.name),
        )
        // Arguments are evaluated left to right, so `pick` sees the count already raised for this
        // row. `ensureFound` names city and subcategory if no seller fits.
        for (const row of rows)
          products.push(
            toProduct(`${prefix}${++count}`, row, subcategoryName, ensureFound(pick(sellers, count), `${cityName} ${subcategoryName}`)),
          )
      }
  }
  let count = 0
  for (const expert of people)
    for (const [subcategoryName, row] of Object.entries(experts[expert.name]![2]))
      products.push(toProduct(`mp${++count}`, row, subcategoryName, expert))
  return { enterprises: firms, experts: people, products }
})

/** Adds services to a city until it has `count`, to test long lists. */
export function fillCatalogue(world: World, city: string, count: number): void {
  const { products } = catalogue(world)
  const cityServices = products.filter((it) => it.trade === 'service' && it.city === city && it.seller.kind === 'enterprise')
  // With 5 services and a `count` of 8, i runs from 5 to 7 and the copies are numbered 6 to 8.
  // Nothing happens if the city has enough already; it needs at least one service to copy from.
  for (let i = cityServices.length; i < count; i++) {
    const model = pick(cityServices, i)
    const name = `${model.detail.name} ${i + 1}`
    // Relies on the icon being the third part of the picture's reference, between underscores.
    const [, , icon = ''] = model.detail.images[0]!.split('_')
    const id = `${model.id}-${i}`
    // New variant ids are needed because `findVariant` searches by variant id alone and would stop
    // at the model.
    const skuDetailVoList = model.detail.skuDetailVoList.map((variant, n) => ({ ...variant, id: `${id}-s${n + 1}` }))
    // The copy still shares the model's seller and its set of categories.
    products.push({ ...model, id, detail: { ...model.detail, id, name, skuDetailVoList, images: [picture('scene', icon, name)] } })
  }
}

export const findProduct = (world: World, id: string): Product =>
  ensureFound(
    catalogue(world).products.find((product) => product.id === id),
    '商品已下架',
  )

/** The variant with this id, and its product. */
export function findVariant(world: World, skuId: string): { product: Product; variant: SkuDetailVo } {
  for (const product of catalogue(world).products) {
    const variant = product.detail.skuDetailVoList.find(({ id }) => id === skuId)
    if (variant) return { product, variant }
  }
  return refuse('商品已下架')
}

/** By the id in the market or in the organisation. */
export const findEnterprise = (world: World, id: string): Enterprise =>
  ensureFound(
    catalogue(world).enterprises.find((it) => it.id === id || it.detail.enterpriseVO.enterpriseId === id),
    '企业不存在',
  )
export const findExpert = (world: World, id: string): Expert =>
  ensureFound(
    catalogue(world).experts.find((it) => it.id === id),
    '专家不存在',
  )
