import type {
  MarketEnterpriseDetail,
  MarketExpertDetail,
  MarketExpertRecord,
  MarketGoodsRecord,
  MarketServiceRecord,
  Recommended,
  SkuDetailVo,
  SpecificationVo,
  SpuDetailVo,
} from '../../src/http/groups/market'
import { found, perWorld, refuse, type World } from '../frame'
import { picture } from '../pictures'
import { pick, spread } from '../sample'
import { menuFor, shelves, type Shelf, type Trade } from './categories'
import { centreOf, codeOf } from './cities'
import { goods, services } from './goods'
import { enterprises, experts } from './sellers'

/** What every list of the market can ask for. */
export interface Entry {
  /** The code of its city. */
  city: string
  /** The ids of its categories, on all levels. */
  categories: Set<string>
  /** What a search looks through. */
  text: string
  score: number
  sold: number
  at?: [lat: number, lon: number]
}

export interface Enterprise extends Entry {
  kind: 'enterprise'
  /** The id in the market; that of the organisation is `detail.enterpriseVO.enterpriseId`. */
  id: string
  name: string
  address: string
  phone: string
  logo: string
  detail: MarketEnterpriseDetail
}

export interface Expert extends Entry {
  kind: 'expert'
  id: string
  name: string
  address: string
  phone: string
  detail: MarketExpertDetail
}

/** A service or a piece of goods; its `detail` lives: selling lowers the stock of its variants. */
export interface Product extends Entry {
  id: string
  trade: Trade
  seller: Enterprise | Expert
  detail: Omit<SpuDetailVo, keyof Recommended>
}

export interface Catalogue {
  enterprises: Enterprise[]
  experts: Expert[]
  products: Product[]
}

const score = (seed: number) => Math.round(42 + spread(seed) * 8) / 10
const soldText = (sold: number) => ({ name: sold > 999 ? `${Math.floor(sold / 100) * 100}+` : `${sold}` })
const rules = { FIXED: '固定价格', RANGE: '区间价格', LADDER: '阶梯价格' }

function toVariants(id: string, text: string[], price: number, rule: keyof typeof rules, trade: Trade, image: string) {
  const specifications = text.map((spec, i): SpecificationVo => {
    const [specificationName = '', values = ''] = spec.split(/:(.*)/)
    const specificationId = `${id}-${i + 1}`
    return {
      specificationId,
      specificationName,
      specificationValueVoList: values.split('/').map((specificationValue, n) => ({
        specificationId,
        specificationValueId: `${specificationId}-${n + 1}`,
        specificationValue,
      })),
    }
  })
  let choices: { values: SpecificationVo['specificationValueVoList']; level: number }[] = [{ values: [], level: 0 }]
  for (const { specificationValueVoList: values } of specifications)
    choices = choices.flatMap((choice) => values.map((value, n) => ({ values: [...choice.values, value], level: choice.level + n })))
  const variants = choices.map(({ values, level }, i): SkuDetailVo => {
    const own = Math.round(price * (1 + level * 0.18) * 100) / 100
    const stage = (n: number, startQuantity: number, endQuantity: number, part: number) => ({
      id: `${id}-l${n}`,
      startQuantity,
      endQuantity,
      unitPrice: Math.round(own * part * 100) / 100,
    })
    return {
      id: `${id}-s${i + 1}`,
      isDefault: i === 0,
      picture: trade === 'goods' && choices.length < 20 ? image : '',
      quantity: trade === 'service' ? 999 : i === 1 ? 0 : Math.round(80 + spread(i + price) * 900),
      specificationValueVoList: values,
      ...(rule === 'FIXED' && { fixedPrice: own }),
      ...(rule === 'RANGE' && { startPrice: own, endPrice: Math.round(own * 1.6 * 100) / 100 }),
      ...(rule === 'LADDER' && { ladderPricingVoList: [stage(1, 1, 99, 1), stage(2, 100, 499, 0.92), stage(3, 500, -1, 0.85)] }),
    }
  })
  return { specifications, variants }
}

const about = (name: string, trade: Trade, image: string, seller: string) =>
  trade === 'service'
    ? `<h3>服务内容</h3><p>${seller}为您提供${name}，由专人全程跟进，进度随时可查。</p><ol><li>沟通需求，确认范围与时间</li><li>签订订单，按阶段付款</li><li>交付成果，确认后结算</li></ol><p><img src="/kolt_rest/market/file/${image}" alt=""></p><h3>服务承诺</h3><p>两小时内响应；成果未达约定，可以拒绝结算并要求修改。</p>`
    : `<h3>商品介绍</h3><p>${name}，工厂直供，出厂前逐件检验，附合格证。</p><p><img src="/kolt_rest/market/file/${image}" alt=""></p><table><tr><th>发货</th><td>付款后 48 小时内</td></tr><tr><th>质保</th><td>十二个月</td></tr><tr><th>发票</th><td>增值税专用发票</td></tr></table>`

const partOf = (name: string): [Shelf, Shelf['parts'][number]] => {
  const shelf = found(shelves.find(({ parts }) => parts.some((part) => part.name === name)))
  return [shelf, shelf.parts.find((part) => part.name === name)!]
}

function toProduct(id: string, row: string, partName: string, seller: Enterprise | Expert): Product {
  const [name = '', icon = '', cost = '', unitText = '', ...specs] = row.split(' ')
  const [shelf, part] = partOf(partName)
  const { trade } = shelf
  const unit = unitText.replace(/[~≥]/, '')
  const rule = unitText.endsWith('~') ? 'RANGE' : unitText.endsWith('≥') ? 'LADDER' : 'FIXED'
  const price = Number(cost)
  const seed = price + name.length
  const image = picture(trade === 'service' ? 'scene' : 'goods', icon, name)
  const spec = specs.length ? specs : trade === 'service' ? ['服务方式:标准服务/加急服务'] : ['规格:标准']
  const { specifications, variants } = toVariants(id, spec, price, rule, trade, image)
  const sold = Math.round(spread(seed) * (price < 100 ? 5200 : 640))
  const categories = [shelf.menu, shelf.id, part.id]
  for (const category of categories) seller.categories.add(category)
  const { detail } = seller
  const names = seller.kind === 'enterprise' ? seller.detail.enterpriseVO.subcategoryNames : seller.detail.subcategoryNames
  if (!names.includes(part.name)) names.push(part.name)
  return {
    id,
    trade,
    city: seller.city,
    categories: new Set(categories),
    text: `${name} ${seller.name} ${part.name} ${shelf.name}`,
    score: score(seed),
    sold,
    at: seller.at,
    seller,
    detail: {
      id,
      name,
      images: [image, picture('photo', icon, name)],
      priceRuleType: { key: rule, name: rules[rule] },
      transactionType: rule === 'RANGE' ? { key: 'CONSULT', name: '在线咨询' } : { key: 'CASH', name: '现金交易' },
      type: trade === 'service' ? { key: 'SERVICE', name: '服务' } : { key: 'GOODS', name: '商品' },
      unit: { name: unit },
      turnover: soldText(sold),
      customAttributes:
        trade === 'service'
          ? { 服务区域: '长三角', 响应时间: '2小时内', 发票: '可开专票' }
          : { 产地: '江苏', 质保: '12个月', 发货: '48小时内' },
      detailInfo: about(name, trade, picture('photo', icon, name), seller.name),
      skuDetailVoList: variants,
      specificationVoList: specifications,
      enterpriseVo: seller.kind === 'enterprise' ? pickEnterprise(detail as MarketEnterpriseDetail) : null,
      expertVo: seller.kind === 'expert' ? { id: seller.id, name: seller.name } : null,
      subcategoryId: part.id,
      subcategoryName: `${shelf.name}_${part.name}`,
    },
  }
}

const pickEnterprise = ({ enterpriseVO: { id, enterpriseId, enterpriseName } }: MarketEnterpriseDetail) => ({
  id,
  enterpriseId,
  enterpriseName,
})

/** Some way off the middle of the city. */
const near = (city: string, seed: number): [number, number] => {
  const [lat, lon] = centreOf(city)
  return [lat + (spread(seed) - 0.5) * 0.2, lon + (spread(seed + 0.5) - 0.5) * 0.24]
}

const toEnterprise = (name: string, text: string, i: number): Enterprise => {
  const [cityName = '', icon = '', , street = ''] = text.split(' ')
  const [city, id, stars] = [codeOf(cityName), `me${i + 1}`, score(i + 3)]
  const sold = Math.round(60 + spread(i) * 2400)
  const address = `${cityName}市${street}`
  return {
    kind: 'enterprise',
    id,
    name,
    city,
    address,
    phone: `0512-6${String(2570000 + i * 731)}`,
    logo: picture('logo', icon, name),
    categories: new Set([menuFor('enterprise')]),
    text: name,
    score: stars,
    sold,
    at: near(city, i),
    detail: {
      enterpriseVO: {
        id,
        enterpriseId: `mo${i + 1}`,
        enterpriseName: name,
        promotionalImage: picture('firm', icon, name),
        score: stars,
        turnover: soldText(sold),
        subcategoryNames: [],
        enterpriseLocation: address,
      },
      licenseStartDate: `${2004 + (i % 15)}-0${1 + (i % 9)}-18`,
      registeredCapital: `${pick([200, 500, 1000, 3000], i)}万元人民币`,
      registeredAddress: address,
      scale: pick(['20-50人', '50-100人', '100-300人', '300人以上'], i),
      certificateInfos: ['质量管理体系认证', '高新技术企业证书', '安全生产标准化证书']
        .slice(0, i % 4)
        .map((qualificationCertificateName) => ({ qualificationCertificateName })),
      businessScope: `${name.slice(2, 6)}相关的产品与技术服务；技术咨询、技术转让；货物与技术进出口。`,
    },
  }
}

const toExpert = (name: string, [cityName, introduce]: [string, string, unknown], i: number): Expert => {
  const [city, id, stars, sold] = [codeOf(cityName), `mx${i + 1}`, score(i + 40), Math.round(12 + spread(i + 9) * 260)]
  return {
    kind: 'expert',
    id,
    name,
    city,
    address: `${cityName}市`,
    phone: `1396218${String(1024 + i * 97)}`,
    categories: new Set([menuFor('expert')]),
    text: `${name} ${introduce}`,
    score: stars,
    sold,
    at: near(city, i + 70),
    detail: {
      id,
      name,
      picture: picture('portrait', /[兰慧秋]/.test(name) ? 'long' : 'short', name),
      score: stars,
      turnover: soldText(sold),
      subcategoryNames: [],
      address: `${cityName}市`,
      introduce,
      certificateNames: pick([['高级工程师'], ['注册会计师', '税务师'], ['六西格玛黑带', '高级工程师'], ['律师执业证']], i),
    },
  }
}

/** All that is sold on the market. Selling changes it: the stock, the number sold. */
export const catalogue = perWorld((): Catalogue => {
  const firms = Object.entries(enterprises).map(([name, text], i) => toEnterprise(name, text, i))
  const people = Object.entries(experts).map(([name, about], i) => toExpert(name, about, i))
  const products: Product[] = []
  for (const [prefix, offers] of [
    ['ms', services],
    ['mg', goods],
  ] as const) {
    let count = 0
    for (const [cityName, parts] of Object.entries(offers))
      for (const [part, rows] of Object.entries(parts)) {
        const [shelf] = partOf(part)
        const sellers = firms.filter(
          ({ name, city }) => city === codeOf(cityName) && enterprises[name]!.split(' ')[2]!.includes(shelf.name),
        )
        for (const row of rows)
          products.push(toProduct(`${prefix}${++count}`, row, part, found(pick(sellers, count), `${cityName} ${part}`)))
      }
  }
  let count = 0
  for (const expert of people)
    for (const [part, row] of Object.entries(experts[expert.name]![2])) products.push(toProduct(`mp${++count}`, row, part, expert))
  return { enterprises: firms, experts: people, products }
})

/** Fills the services of a city up to a number, for lists that shall be long. */
export function stock(world: World, city: string, count: number): void {
  const { products } = catalogue(world)
  const own = products.filter((it) => it.trade === 'service' && it.city === city && it.seller.kind === 'enterprise')
  for (let i = own.length; i < count; i++) {
    const model = pick(own, i)
    const name = `${model.detail.name} ${i + 1}`
    const [, , icon = ''] = model.detail.images[0]!.split('_')
    products.push({
      ...model,
      id: `${model.id}-${i}`,
      detail: { ...model.detail, id: `${model.id}-${i}`, name, images: [picture('scene', icon, name)] },
    })
  }
}

export const findProduct = (world: World, id: string): Product =>
  found(
    catalogue(world).products.find((product) => product.id === id),
    '商品已下架',
  )

/** The variant that an order names, with what it belongs to. */
export function findVariant(world: World, skuId: string): { product: Product; variant: SkuDetailVo } {
  for (const product of catalogue(world).products) {
    const variant = product.detail.skuDetailVoList.find(({ id }) => id === skuId)
    if (variant) return { product, variant }
  }
  return refuse('商品已下架')
}

/** By the id in the market or by that of the organisation. */
export const findEnterprise = (world: World, id: string): Enterprise =>
  found(
    catalogue(world).enterprises.find((it) => it.id === id || it.detail.enterpriseVO.enterpriseId === id),
    '企业不存在',
  )
export const findExpert = (world: World, id: string): Expert =>
  found(
    catalogue(world).experts.find((it) => it.id === id),
    '专家不存在',
  )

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
  // What a single piece costs; the card tells that more of them cost less.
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

/** What lies on the same shelves in the same city. */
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
