/*
 * Keeps the demands of buyers, the providers consulted about them and the offers these make. A
 * demand begins as `TO_BE_ALLOCATED`, `askProvider` adds a niche to it, `makeOffer` books an order
 * and attaches it to the niche, and `accept` settles order, niche and demand together. The objects
 * are changed in place, so the finders hand out the live demand, niche and offer that `accept` and
 * `lowerPrice` then work on. The `as…` functions turn them into records for the portal.
 */
import type {
  CooperationGoods,
  CooperationRecord,
  DemandDetail,
  DemandNiche,
  DemandRecord,
  DemandStatus,
} from '../../src/http/groups/market'
import { ensureFound, perWorld, refuse, type World } from '../core'
import { createPdf } from '../mail/pdf'
import { addOrder } from '../orders/book'
import { registrationOf } from '../orders/buyers'
import type { Order, Terms } from '../orders/order'
import { people } from '../people'
import type { Person } from '../records'
import { timestamp, pick } from '../sample'
import { catalogue } from './catalogue'
import type { Enterprise, Expert, Product } from './entries'
import { topCategories } from './categories'
import { codeOf } from './cities'

const demandStates: Record<DemandStatus, string> = { TO_BE_ALLOCATED: '待分配', ALLOCATED: '已分配', CANCEL: '已取消' }
const nicheStates = { TO_BE_CONSULT: '待咨询', CONSULT: '咨询中', COOPERATION: '已合作', CANCELLED: '已取消' }

/** A provider's offer: an order that the buyer has to accept. */
interface Offer {
  /**
   * Holds goods, amount and status, which the offer doesn't keep itself.
   */
  order: Order
  /** A contract that is signed through a link; otherwise the buyer ticks an agreement. */
  isSigned: boolean
  /** Part of the signing page's URL, because the page has no login. */
  token: string
  /**
   * The agreement states the amount, so `lowerPrice` replaces this file with a new one.
   */
  file: string
  attachments: string[]
  /**
   * Set by `lowerPrice` and shown as the portal's update tag.
   */
  isChanged: boolean
}

/** A provider who is consulted about a demand. */
export interface Niche {
  id: string
  provider: Enterprise | Expert
  state: keyof typeof nicheStates
  /**
   * Oldest first, because `makeOffer` appends; `findOffer` counts on this order.
   */
  offers: Offer[]
}

export interface Demand {
  id: string
  buyer: Person
  cityCode: string
  /**
   * Subcategory ids. Each has to exist, because `typesOf` throws for an unknown one.
   */
  types: string[]
  enterprise: string
  /**
   * Empty if the buyer named none; the records then show null.
   */
  budget: string
  describe: string
  files: string[]
  status: DemandStatus
  niches: Niche[]
}

const subcategories = topCategories.flatMap(({ name, subcategories }) =>
  subcategories.map((part) => ({ ...part, path: `${name}_${part.name}` })),
)
/**
 * True for subcategories of goods as well, as the list covers both trades. Ids of top categories
 * give false.
 */
export const isServiceType = (id: string): boolean => subcategories.some((part) => part.id === id)
const typesOf = ({ types }: Demand) => types.map((id) => ({ treeName: subcategories.find((part) => part.id === id)!.path }))

/** The newest first. */
export const demands = perWorld((world) => samples(world))

/**
 * The id is made of the timestamp's digits and the length of the list, so two demands of the same
 * moment still differ. After the 26 samples the first new one ends in 026. `unshift` keeps the
 * newest in front.
 */
export const addDemand = (world: World, details: Omit<Demand, 'id' | 'status' | 'niches'>): Demand => {
  const demand: Demand = {
    ...details,
    id: `XQ${timestamp().replace(/\D/g, '')}${String(demands(world).length).padStart(3, '0')}`,
    status: 'TO_BE_ALLOCATED',
    niches: [],
  }
  demands(world).unshift(demand)
  return demand
}

/**
 * A demand of somebody else is refused with the same message as one that doesn't exist.
 */
export const ownDemand = (world: World, person: Person, id: string | undefined): Demand =>
  ensureFound(
    demands(world).find((demand) => demand.id === id && demand.buyer.id === person.id),
    '需求不存在',
  )

export function findNiche(world: World, person: Person, id: string | undefined): { demand: Demand; niche: Niche } {
  for (const demand of demands(world)) {
    // Becomes false for another buyer's demand and undefined if no niche matches; both let the
    // search go on.
    const niche = demand.buyer.id === person.id && demand.niches.find((it) => it.id === id)
    if (niche) return { demand, niche }
  }
  return refuse('咨询不存在')
}

export function findOffer(
  world: World,
  matches: (offer: Offer, demand: Demand) => boolean,
): { demand: Demand; niche: Niche; offer: Offer } {
  for (const demand of demands(world))
    for (const niche of demand.niches) {
      // Within a niche the latest matching offer wins, so a newer offer hides an older one that
      // matches too.
      const offer = niche.offers.findLast((it) => matches(it, demand))
      if (offer) return { demand, niche, offer }
    }
  return refuse('合作信息不存在')
}

export function askProvider(world: World, demand: Demand, provider: Enterprise | Expert): Niche {
  if (demand.status !== 'TO_BE_ALLOCATED') refuse(`需求${demandStates[demand.status]}，不能添加咨询`)
  // A cancelled niche doesn't count, so the provider can be asked again and gets a second niche.
  if (demand.niches.some((niche) => niche.provider.id === provider.id && niche.state !== 'CANCELLED')) refuse('已咨询过该服务商')
  const niche: Niche = { id: world.newId('n'), provider, state: 'TO_BE_CONSULT', offers: [] }
  demand.niches.push(niche)
  return niche
}

/**
 * Offers begin as `BUYER_TO_BE_SIGN` or `BUYER_TO_BE_ALLOCATED`; the prefix means that the buyer
 * has yet to act.
 */
const isWaiting = ({ order }: Offer) => order.status.startsWith('BUYER_')

export function cancelNiche(niche: Niche): void {
  if (niche.state === 'COOPERATION') refuse('合作已建立，不能取消咨询')
  // Without its offers the niche can't be reached through `findOffer` any more, so they can't be
  // accepted that way.
  niche.offers = []
  niche.state = 'CANCELLED'
}

export function accept({ demand, niche, offer }: ReturnType<typeof findOffer>): void {
  // Comes first, so that niche and demand stay as they are if the order throws. Once the demand is
  // `ALLOCATED`, `askProvider` refuses further providers.
  offer.order.accept()
  niche.state = 'COOPERATION'
  demand.status = 'ALLOCATED'
}

const cents = (yuan: number) => Math.round(yuan * 100) / 100

/**
 * Uses the first variant only. Its price is the fixed one, else the start price, else the first
 * step of the ladder; `??` lets a price of 0 stand. `part` scales the selling price, while `price`
 * keeps the list price.
 */
function goodsOf({ detail }: Product, num: number, part = 1): CooperationGoods {
  const [sku] = detail.skuDetailVoList
  const list = sku!.fixedPrice ?? sku!.startPrice ?? sku!.ladderPricingVoList![0]!.unitPrice
  const price = cents(list * part)
  return {
    pic: detail.images[0]!,
    subcategory: detail.subcategoryName,
    name: detail.name,
    skuSpecifications: sku!.specificationValueVoList.map(({ specificationId, specificationValue }) => ({
      id: specificationId,
      name: detail.specificationVoList.find((it) => it.specificationId === specificationId)!.specificationName,
      value: specificationValue,
    })),
    price: list,
    num,
    unit: detail.unit,
    sellingPrice: price,
    amount: cents(price * num),
  }
}

/**
 * The rates are percentages and add up to 100.
 */
const stages: Terms['stages'] = [
  { name: '合同签订', rate: 30 },
  { name: '方案确认', rate: 30 },
  { name: '成果验收', rate: 40 },
]

const nameOf = (isSigned: boolean) => (isSigned ? '技术服务合同.pdf' : '合作协议.pdf')

/**
 * Reads the amount from the order, so the order has to be booked or changed before this is called.
 */
const createAgreement = (world: World, demand: Demand, { provider }: Niche, { amount }: Order, isSigned: boolean): string =>
  createPdf(world, nameOf(isSigned), [
    nameOf(isSigned).replace('.pdf', ''),
    `甲方：${demand.enterprise}`,
    `乙方：${provider.name}`,
    `金额：${amount} 元`,
  ])

/** The provider offers up to two products, of the requested types if possible. */
export function makeOffer(world: World, demand: Demand, niche: Niche, { isSigned = false, at = timestamp() } = {}): Offer {
  const { provider } = niche
  const providerProducts = catalogue(world).products.filter(({ seller }) => seller.id === provider.id)
  const requestedProducts = providerProducts.filter(({ categories }) => demand.types.some((type) => categories.has(type)))
  // Without a product of the requested types, the provider's others are used. The quantity is the
  // position plus one: one of the first product, two of the second. A provider with no products at
  // all would fail at `goods[0]!`.
  const goods = (requestedProducts.length ? requestedProducts : providerProducts).slice(0, 2).map((product, i) => goodsOf(product, i + 1))
  // An expert's order gets no `enterpriseId`, as spreading `false` adds nothing. The order's
  // status starts with the buyer's next step: signing a contract or ticking the agreement.
  const order = addOrder(world, {
    buyer: demand.buyer,
    enterprise: demand.enterprise,
    type: provider.kind === 'expert' ? 'EXPERT' : 'SERVICE',
    name: goods[0]!.name,
    provider: {
      name: provider.name,
      location: provider.address,
      ...(provider.kind === 'enterprise' && { enterpriseId: provider.detail.enterpriseVO.enterpriseId }),
    },
    cityCode: demand.cityCode,
    demandId: demand.id,
    goods,
    stages,
    offer: isSigned ? 'BUYER_TO_BE_SIGN' : 'BUYER_TO_BE_ALLOCATED',
    at,
  })
  const offer: Offer = {
    order,
    isSigned,
    token: crypto.randomUUID(),
    file: createAgreement(world, demand, niche, order, isSigned),
    attachments: [createPdf(world, '服务方案.pdf', ['服务方案', ...goods.map(({ name }) => name)])],
    isChanged: false,
  }
  niche.offers.push(offer)
  niche.state = 'CONSULT'
  return offer
}

/** The provider lowers the price and sends the offer again. */
export function lowerPrice(world: World, { demand, niche, offer }: ReturnType<typeof findOffer>): void {
  if (!isWaiting(offer)) refuse('合作已建立，不能修改')
  const { order } = offer
  const goods = order.goods.map((it) => {
    // Takes 5% off the current selling price, so repeated calls add up: 100, 95, 90.25. Rounding
    // comes before multiplying to make the amount fit the unit price: 33.33 becomes 31.66, and two
    // cost 63.32, not 63.33.
    const sellingPrice = cents(it.sellingPrice * 0.95)
    return { ...it, sellingPrice, amount: cents(sellingPrice * it.num) }
  })
  // Has to precede the new agreement, which prints the order's amount.
  order.change({ goods, stages: order.stages })
  Object.assign(offer, { isChanged: true, file: createAgreement(world, demand, niche, order, offer.isSigned) })
}

export const asRecord = (demand: Demand): DemandRecord => ({
  id: demand.id,
  demandAllocatedStatus: { key: demand.status, name: demandStates[demand.status] },
  demandSubcategoryVoList: typesOf(demand),
  buyerBudget: demand.budget || null,
})

/**
 * `hasCooperation` is true as soon as an offer exists, accepted or not. `canCancel` looks at the
 * demand alone, not at the state of this niche.
 */
const asNiche = (demand: Demand, { id, provider, state, offers }: Niche): DemandNiche => ({
  id,
  enterpriseId: provider.kind === 'enterprise' ? provider.detail.enterpriseVO.enterpriseId : '',
  providerName: provider.name,
  providerAddress: provider.address,
  nicheStatus: { key: state, name: nicheStates[state] },
  hasCooperation: offers.length > 0,
  canCancel: demand.status === 'TO_BE_ALLOCATED',
  score: provider.score,
  turnover: { key: `${provider.sold}`, name: `${provider.sold}` },
})

export const asDetail = (demand: Demand): DemandDetail => ({
  id: demand.id,
  buyerEnterpriseName: demand.enterprise,
  buyerEnterpriseAddress: registrationOf(demand.enterprise).address,
  buyerBudget: demand.budget || null,
  buyerPhone: demand.buyer.phone,
  demandSubcategoryVoList: typesOf(demand),
  allocatedStatus: { key: demand.status, name: demandStates[demand.status] },
  nicheProviders: demand.niches.map((niche) => asNiche(demand, niche)),
})

/**
 * The record goes by the order's id. Its `code` stays empty while the buyer has yet to act. The
 * cast is enough for `isWaiting`, which reads nothing but the order.
 */
export const asOffer = (
  demand: Demand,
  { provider }: Niche,
  { order, isSigned, file, attachments, isChanged }: Offer,
): CooperationRecord => ({
  id: order.id,
  status: order.asRow().status,
  portalUpdateTag: { bool: isChanged },
  partyAName: demand.enterprise,
  buyerEnterpriseUSCC: registrationOf(demand.enterprise).code,
  partyBName: provider.name,
  amount: order.amount,
  code: isWaiting({ order } as Offer) ? '' : order.code,
  tempType: isSigned ? { key: 1, name: '电子合同' } : { key: 2, name: '合作协议' },
  ...(isSigned && { fileName: nameOf(isSigned) }),
  fileAddress: file,
  attachmentIds: attachments,
  goodsList: order.goods,
  gmtCreate: order.createdAt,
})

/**
 * Computes the first value of `demands`, so it works on local objects and must not call functions
 * that read `demands(world)`.
 */
function samples(world: World): Demand[] {
  const buyer = people(world).persons.find(({ name }) => name === '李敏')!
  const { enterprises, experts } = catalogue(world)
  const city = codeOf('苏州')
  const subcategoryId = (name: string) => ensureFound(subcategories.find((part) => part.name === name)).id
  const createSample = (i: number, days: number, types: string[], budget: string, status: DemandStatus = 'TO_BE_ALLOCATED'): Demand => ({
    id: `XQ${timestamp(days, '09:30').replace(/\D/g, '')}${100 + i}`,
    buyer,
    cityCode: city,
    types: types.map(subcategoryId),
    enterprise: '苏州澄湖精密机械有限公司',
    budget,
    describe: '',
    files: [],
    status,
    niches: [],
  })
  const findProvider = (name: string) => ensureFound(enterprises.find((it) => it.city === city && it.categories.has(subcategoryId(name))))

  // An open demand with two providers: the first has made two offers, of which the later is a
  // contract to sign, and the expert hasn't answered yet.
  const upkeep = createSample(1, -3, ['设备维修', '预防保养'], '50000.00')
  const upkeepNiche = askProvider(world, upkeep, findProvider('设备维修'))
  askProvider(world, upkeep, experts[0]!)
  makeOffer(world, upkeep, upkeepNiche, { at: timestamp(-2, '10:20') })
  makeOffer(world, upkeep, upkeepNiche, { isSigned: true, at: timestamp(-1, '15:45') })

  const audit = createSample(2, -26, ['审计验资'], '30000.00')
  const auditor = askProvider(world, audit, findProvider('代理记账'))
  // `makeOffer` runs first, as part of the argument, so this sample ends as `ALLOCATED` with an
  // established cooperation.
  accept({ demand: audit, niche: auditor, offer: makeOffer(world, audit, auditor, { at: timestamp(-24, '11:10') }) })

  const kinds = ['产品检测', '视觉设计', '合同审查', '招聘猎头', '软件实施', '体系认证', '纸箱', '文具纸品']
  // Every third stays open and the others are cancelled; every fourth has no budget. For i = 1
  // this gives day -51, a budget of 4500.00 and `CANCEL`.
  const pastDemands = Array.from({ length: 24 }, (_, i) =>
    createSample(i + 3, -40 - i * 11, [pick(kinds, i)], i % 4 ? `${(i + 2) * 1500}.00` : '', i % 3 ? 'CANCEL' : 'TO_BE_ALLOCATED'),
  )
  // The offsets fall from -3 to -26 to -40 and on, which keeps the newest first.
  return [upkeep, audit, ...pastDemands]
}
