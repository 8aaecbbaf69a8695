/*
 * Serves both sides of a service demand: the buyer's requests, from creating a demand to accepting
 * an offer, and the controls that play the provider. A demand gathers niches, one per consulted
 * provider, and each niche gathers offers; `askProvider` and `makeOffer` add them. The handlers
 * check input and ownership, while the shared demand records hold the state, so a price lowered
 * through a control shows up in the buyer's next request. An offer is accepted either through its
 * signing token or by direct confirmation, depending on `isSigned`.
 */
import { findFile, sendFile } from '../files'
import {
  ensureFound,
  onePage,
  refuse,
  type Handlers,
  type HandlersFor,
  type Call,
  type Controls,
  type PublicCall,
  type World,
} from '../core'
import { catalogue, findEnterprise, findExpert, findProduct } from '../market/catalogue'
import type { Enterprise, Expert } from '../market/entries'
import { treeOf } from '../market/categories'
import {
  accept,
  addDemand,
  asDetail,
  askProvider,
  asOffer,
  asRecord,
  cancelNiche,
  lowerPrice,
  demands,
  findNiche,
  findOffer,
  isServiceType,
  makeOffer,
  ownDemand,
  type Demand,
} from '../market/demands'
import { asExpert } from '../market/records'
import { people } from '../people'
import { picture } from '../pictures'

type Provider = Enterprise | Expert

/**
 * Trims first and then cuts, so surrounding blanks don't use up the length. Text that is too long
 * is shortened without a refusal.
 */
const text = (value: unknown, maxLength: number) => (typeof value === 'string' ? value.trim().slice(0, maxLength) : '')
const idsIn = (value: unknown) => (Array.isArray(value) ? value.filter((id) => typeof id === 'string') : [])

/** The provider, expert or seller that the request names. */
function requestedProvider(
  world: World,
  { consultingMerchantId, consultingExpertId, consultingSpuId }: Record<string, unknown>,
): Provider | undefined {
  // If a request carries several ids, the merchant wins over the expert and the expert over the
  // product. A product stands for its seller.
  if (consultingMerchantId) return findEnterprise(world, String(consultingMerchantId))
  if (consultingExpertId) return findExpert(world, String(consultingExpertId))
  return consultingSpuId ? findProduct(world, String(consultingSpuId)).seller : undefined
}

function create({ world, person, json }: Call): void {
  const form = (json ?? {}) as Record<string, unknown>
  const enterprise = text(form.buyerEnterpriseName, 100) || refuse('请选择企业名称')
  const { memberships } = people(world)
  const unit = form.buyerEnterpriseId
  // The enterprise id is optional, since a buyer may type just a name; if it is given, the buyer
  // must be a member there.
  if (unit && !memberships.some((membership) => membership.unit === unit && membership.person === person.id)) refuse('您不属于该企业')
  const types = idsIn(form.subcategoryIds)
  // `idsIn` has already dropped entries that aren't strings, so they neither count towards the
  // limit nor cause a refusal.
  if (types.length > 5) refuse('最多选择5个服务类型')
  if (!types.every(isServiceType)) refuse('服务类型已下线，请重新选择')
  const budget = text(form.buyerBudget, 20)
  // An amount needs exactly two decimals: '500.00' passes, '500' and '500.0' are refused. The
  // budget may also be left out.
  if (budget && !/^\d+\.\d\d$/.test(budget)) refuse('预算不正确')
  const files = idsIn(form.attachmentIds)
  if (files.length > 6 || !files.every((id) => findFile(world, id))) refuse('附件不存在，请重新上传')
  // Looked up before the demand is added, so a lookup that throws leaves no demand behind.
  const provider = requestedProvider(world, form)
  const demand = addDemand(world, {
    buyer: person,
    cityCode: text(form.cityCode, 10),
    types,
    enterprise,
    budget,
    describe: text(form.buyerDescribe, 2000),
    files,
  })
  if (provider) askProvider(world, demand, provider)
}

/** Providers in the demand's city, the best match first, without those already consulted. */
function suitableProviders<T extends Provider>(providers: T[], { cityCode, types, niches }: Demand): T[] {
  // Counts how many of the demand's types the provider covers, not how many categories the
  // provider has.
  const countMatches = ({ categories }: T) => types.filter((type) => categories.has(type)).length
  // `filter` returns a new array, so sorting doesn't reorder the catalogue. A provider whose niche
  // was cancelled can be suggested again. Matches outweigh score: two matches with score 3 come
  // before one match with score 5.
  return providers
    .filter(({ id, city }) => city === cityCode && !niches.some(({ provider, state }) => provider.id === id && state !== 'CANCELLED'))
    .sort((a, b) => countMatches(b) - countMatches(a) || b.score - a.score)
}

const originOf = ({ request }: PublicCall) => new URL(request.url).origin
const typesFor = (providers: { categories: Set<string> }[]) => treeOf(new Set(providers.flatMap(({ categories }) => [...categories])))

/** The signing page is outside the app: anyone with its link may sign. */
export const publicHandlers = {
  'GET /market/sign/{0}': ({ world, path: [token] }) => {
    const { demand, niche, offer } = findOffer(world, (it) => it.token === token)
    const { amount, status, partyAName, partyBName, fileName } = asOffer(demand, niche, offer)
    // Open only while the offer waits for the buyer's signature; in any other status the page can
    // still show the contract.
    const isOpen = status.key === 'BUYER_TO_BE_SIGN'
    return { amount, partyAName, partyBName, fileName, isOpen, stages: offer.order.asStages() }
  },
  'POST /market/sign/{0}': ({ world, path: [token], fields }) => {
    const found = findOffer(world, (it) => it.token === token)
    // The page sends back the amount it displayed. If the provider lowered the price from 9000 to
    // 8000 in the meantime, the posted 9000 no longer matches and the buyer has to reload before
    // signing.
    if (Number(fields.amount) !== found.offer.order.amount) refuse('合同内容已更新，请刷新后重新签署')
    accept(found)
  },
  'GET /market/sign/{0}/file': ({ world, path: [token] }) =>
    sendFile(findFile(world, findOffer(world, (it) => it.token === token).offer.file)),
} satisfies Handlers<PublicCall>

export default {
  'POST /market/file/video/keyframes': ({ world, json }) => {
    // The body is itself the array of file ids. Unknown ids and files that aren't videos are left
    // out of the answer instead of failing the request.
    const videos = idsIn(json).filter((id) => findFile(world, id)?.type.startsWith('video/'))
    return Object.fromEntries(videos.map((id) => [id, `/kolt_rest/market/file/${picture('photo', 'film-strip', id)}`]))
  },
  'POST /market/portal/demand/create': create,
  'GET /market/portal/demand/page': ({ world, person, fields }) => {
    const { status, vagueSearch = '' } = fields
    const own = demands(world).filter((demand) => demand.buyer.id === person.id && (!status || demand.status === status))
    // The search runs on the converted records because the category names exist there as
    // `treeName`. It matches part of the demand id or of any such name.
    const matching = own
      .map(asRecord)
      .filter(({ id, demandSubcategoryVoList: types }) =>
        [id, ...types.map(({ treeName }) => treeName)].some((it) => it.includes(vagueSearch.trim())),
      )
    // Pages are cut after filtering, so `total` counts all matches and not just those on this
    // page.
    return { records: onePage(matching, fields), total: matching.length }
  },
  'GET /market/portal/demand/detail/{0}': ({ world, person, path: [id] }) => asDetail(ownDemand(world, person, id)),
  'POST /market/portal/demand/cancel/{0}': ({ world, person, path: [id] }) => {
    const demand = ownDemand(world, person, id)
    // Cancelling works only until the demand is allocated; a second attempt gets its own message.
    if (demand.status !== 'TO_BE_ALLOCATED') refuse(demand.status === 'CANCEL' ? '需求已取消' : '需求已分配，不能取消')
    demand.status = 'CANCEL'
    // The niches end together with the demand, so none stays open for a cancelled one.
    demand.niches.forEach(cancelNiche)
  },
  'GET /market/portal/demand/city/optional/subcategory/{0}': ({ world, path: [city] }) =>
    typesFor(catalogue(world).products.filter((product) => product.city === city)),
  'GET /market/portal/demand/merchant/optional/subcategory/{0}': ({ world, path: [id] }) => typesFor([findEnterprise(world, id!)]),
  'GET /market/portal/demand/expert/optional/subcategory/{0}': ({ world, path: [id] }) => typesFor([findExpert(world, id!)]),

  'GET /market/portal/demand/{0}/recommend/merchant': ({ world, person, path: [id], fields }) => {
    const firms = suitableProviders(catalogue(world).enterprises, ownDemand(world, person, id))
    return { records: onePage(firms, fields).map(({ detail }) => detail.enterpriseVO), total: firms.length }
  },
  'GET /market/portal/demand/{0}/recommend/expert': ({ world, person, path: [id], fields }) => {
    const experts = suitableProviders(catalogue(world).experts, ownDemand(world, person, id))
    return { records: onePage(experts, fields).map(asExpert), total: experts.length }
  },
  'POST /market/portal/demand/{0}/create/provider/niche': ({ world, person, path: [id], json }) => {
    const provider = requestedProvider(world, (json ?? {}) as Record<string, unknown>) ?? refuse('请选择服务商')
    askProvider(world, ownDemand(world, person, id), provider)
  },
  'POST /market/portal/demand/provider/niche/cancel/{0}': ({ world, person, path: [id] }) => {
    const { demand, niche } = findNiche(world, person, id)
    // Both levels must still be open, since a niche can be cancelled on its own while its demand
    // goes on.
    if (demand.status !== 'TO_BE_ALLOCATED' || niche.state === 'CANCELLED') refuse('咨询已结束，不能取消')
    cancelNiche(niche)
  },

  'GET /market/portal/demand/provider/niche/orders/{0}': ({ world, person, path: [id] }) => {
    const { demand, niche } = findNiche(world, person, id)
    return niche.offers.map((offer) => asOffer(demand, niche, offer))
  },
  'GET /market/portal/order/operation/sign/task/link/{0}': (call) => {
    // The test gets the offer and its demand. With the buyer as part of the condition, another
    // person's order is treated like one that doesn't exist.
    const { offer } = findOffer(call.world, ({ order }, { buyer }) => order.id === call.path[0] && buyer.id === call.person.id)
    if (!offer.isSigned) refuse('该合作无需签署电子合同')
    return `${originOf(call)}/kolt_web/view/sign.html#${offer.token}`
  },
  'GET /market/portal/order/operation/sign/task/pdf/{0}': (call) => {
    // Here the path holds the agreement's file id, not the order id. The link returned uses the
    // token, so it also opens outside the app.
    const { offer } = findOffer(call.world, ({ file }, { buyer }) => file === call.path[0] && buyer.id === call.person.id)
    return `${originOf(call)}/kolt_rest/market/sign/${offer.token}/file`
  },
  'GET /market/portal/order/operation/confirm/agreement/{0}': ({ world, person, path: [id] }) => {
    const requestedOffer = findOffer(world, ({ order }, { buyer }) => order.id === id && buyer.id === person.id)
    // `isSigned` marks an offer that requires a signature, not one that already has it. Such
    // offers are accepted on the signing page; the others are confirmed here, and the link handler
    // refuses them in turn.
    if (requestedOffer.offer.isSigned) refuse('请先签署电子合同')
    accept(requestedOffer)
  },
} satisfies HandlersFor<'market'>

/** The demand with this id, or the newest open one. */
const findDemand = (world: World, id?: string) =>
  ensureFound(
    demands(world).find((demand) => (id ? demand.id === id : demand.status === 'TO_BE_ALLOCATED')),
    '没有待分配的需求',
  )

export const controls = {
  /**
   * A provider makes an offer for a demand (`{ demand }`) or the newest one; `signed` requires a signature through a link, `bare` omits the
   * agreement.
   */
  makeOffer: (world, { demand: id, signed, bare }) => {
    const demand = findDemand(world, id)
    // Continues the first niche still in consultation. If there is none, the best matching
    // enterprise in the demand's city is asked first, which excludes those already consulted.
    const niche =
      demand.niches.find(({ state }) => state === 'TO_BE_CONSULT' || state === 'CONSULT') ??
      askProvider(world, demand, ensureFound(suitableProviders(catalogue(world).enterprises, demand)[0], '没有合适的服务商'))
    // The value can arrive as text, and the text 'false' is truthy, so it needs its own
    // comparison.
    const offer = makeOffer(world, demand, niche, { isSigned: Boolean(signed) && signed !== 'false' })
    if (bare) offer.file = ''
    const { order } = offer
    return { demand: demand.id, provider: niche.provider.name, offer: order.id, amount: order.amount }
  },
  /** The provider lowers the price of an offer (`{ offer }`) or of the newest, and sends it again. */
  changeOffer: (world, { offer: id }) => {
    // Without an id, this takes an offer that is waiting for the buyer, recognised by the prefix
    // of its status.
    const found = findOffer(world, ({ order }) => (id ? order.id === id : order.status.startsWith('BUYER_')))
    // Must run before the amount is read below, so that the answer reports the new price.
    lowerPrice(world, found)
    const { order } = found.offer
    return { offer: order.id, amount: order.amount }
  },
} satisfies Controls
