/*
 * Plays the server for the whole course of a trade, from finding a factory and planning
 * technologies to orders, delivery, payment and invoice titles. A customer's chosen plan rows
 * become, in createOrder, either an order or a demand; a demand collects quotes until
 * dispatchOrder turns it into an order with the chosen factory. Handlers establish who is calling
 * with ownAs, ownSide or orderOf, and where a role is needed with mustBe, before they change the
 * lists that belong to the world. An order number must first be reserved through one of the base
 * info requests, or createOrder refuses it. The controls at the end stand in for the other party.
 */
import { toDataURL } from 'qrcode'
import type {
  InvoiceTitle,
  OfferedPickingDay,
  PlanTechnology,
  PoolDemand,
  PoolDemandDetail,
  ProductionPlan,
} from '../../src/http/groups/trading'
import { found, paged, perWorld, refuse, type AnswersTo, type Call, type Controls, type OpenCall, type World } from '../frame'
import { people } from '../people'
import { day, moment } from '../sample'
import type { Point } from '../streets'
import { categories, leafCategories, regionsAbove } from '../trading/categories'
import {
  asDetail,
  asServiceEnterprise,
  collections,
  customerSide,
  factorySide,
  findFirm,
  firms,
  ownAs,
  ownSide,
  payTypes,
  posterOf,
  workTypes,
} from '../trading/firms'
import { patience, TradeOrder } from '../trading/order'
import { nextStep } from '../trading/other-side'
import { asTechnologyRow, planStatus, plans, type Plan } from '../trading/plans'
import { nextNumber, partyOf, reserved, trade, type Demand } from '../trading/records'
import { mustBe, personsWith, rolesOf } from '../trading/roles'

/**
 * Parsed JSON wins; the fields serve requests that have none.
 */
const bodyOf = (call: Call) => (call.json ?? call.fields) as Record<string, unknown>
/**
 * Numbers become text so that an id sent as 7 equals a stored "7". Null, objects and booleans
 * become an empty text, so one check covers both a missing and a blank field.
 */
const text = (value: unknown) => (typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '')
/**
 * Blank and unusable entries are dropped: ['a', ' ', 7] gives ['a', '7']. Anything but an array
 * gives an empty list.
 */
const texts = (value: unknown) => (Array.isArray(value) ? value.map(text).filter(Boolean) : [])
/**
 * Both numbers must be finite and non-zero. An empty or null coordinate turns into 0 and would
 * otherwise place the caller on the equator or the prime meridian.
 */
const pointOf = (lng: unknown, lat: unknown): Point => {
  const at: Point = [Number(lng), Number(lat)]
  return at.every((it) => Number.isFinite(it) && it) ? at : refuse('未获取到定位信息')
}

/** An order of the caller's enterprise, with the side on which it stands there. */
function orderOf(call: Call, id: unknown, side?: string): TradeOrder {
  const order = found(
    trade(call.world).orders.find((it) => it.id === text(id)),
    '订单不存在',
  )
  // Party ids end in the id of the enterprise, so one enterprise can stand on both sides and own
  // can hold two ids. An order without a factory adds nothing for that side.
  const own = [order.about.client.id, order.service?.id].filter((it) => it?.endsWith(`-${call.unit.id}`))
  if (!own.length) refuse('没有权限查看该订单')
  // Any side other than customerSide is taken as the factory's. Without a side, belonging to the
  // order at all is enough.
  const needed = side === customerSide ? order.about.client.id : side && order.service?.id
  // While no factory has the order, needed is undefined. own holds texts only, so the factory side
  // is refused then.
  if (side && !own.includes(needed || undefined)) refuse('当前身份不能进行此操作')
  return order
}
/**
 * A demand leaves the list when it is withdrawn or dispatched, so not finding it covers both
 * cases.
 */
const demandOf = (world: World, id: unknown) =>
  found(
    trade(world).demands.find((it) => it.id === text(id)),
    '需求已撤回或已派单',
  )

/** The number that the wizard shows stays the same until an order has it. */
function numberFor(world: World, owner: string): string {
  // Asking again returns the same number. createOrder deletes the entry once the order exists, and
  // the next request then draws a new one.
  const known = reserved(world).get(owner)
  if (known) return known
  const next = nextNumber(world)
  reserved(world).set(owner, next)
  return next
}

/**
 * As sent, the category is split over categoryId and technologyName; planOf joins them into name.
 */
interface SentTechnology extends Omit<PlanTechnology, 'name'> {
  categoryId: string
  technologyName: string
  deleteMaterialIds?: string[]
}

function worksOf(call: Call, owner: string, ids: unknown) {
  // Restricting the search to the owner's plans makes the ids of other customers' technologies
  // count as unknown.
  const all = plans(call.world).filter((plan) => plan.owner === owner)
  const chosen = texts(ids)
  const rows = all.flatMap(({ technologyVoS }) => technologyVoS).filter(({ id }) => chosen.includes(id))
  // Fewer rows than ids means that at least one id was not found, and the whole choice is refused
  // rather than shortened. An id sent twice is refused too, since it gives one row for two ids.
  if (!rows.length || rows.length < chosen.length) refuse('请选择工艺')
  return {
    technologies: rows.map(asTechnologyRow),
    planIds: all.filter(({ technologyVoS }) => technologyVoS.some(({ id }) => chosen.includes(id))).map(({ id }) => id),
  }
}

function termsOf(body: Record<string, unknown>) {
  const [type, payType] = [Number(body.type), Number(body.payType)]
  // A missing value is NaN and fails both comparisons. The return narrows type and payType to 1 or
  // 2 for the lines below, which the order's type relies on.
  if (type !== 1 && type !== 2) return refuse('请选择加工类型')
  if (payType !== 1 && payType !== 2) return refuse('请选择支付方式')
  const period = Number(body.accountingPeriodSetting)
  // The period matters only for payType 1, where it must be one of the listed values. For payType
  // 2 whatever was sent is dropped and settlePeriod stays undefined.
  if (payType === 1 && ![7, 15, 30, 45, 60, 90].includes(period)) refuse('请选择账期')
  return { type, payType, settlePeriod: payType === 1 ? period : undefined, technologyCriterion: texts(body.technologyCriterion) } as const
}

/** What was stored stays unless it is named as deleted. */
const merged = <Row extends { id?: string }>(old: Row[] = [], rows: Row[], deleted: unknown): Row[] => [
  ...old.filter(({ id }) => !texts(deleted).includes(id!) && !rows.some((row) => row.id === id)),
  ...rows,
]

/**
 * Builds the whole plan for both creation and update. It changes nothing stored, so a refusal at
 * any check leaves the list as it was.
 */
function planOf(call: Call, owner: string, old?: Plan): Plan {
  const body = bodyOf(call) as unknown as ProductionPlan & { outsourceTechnologyDTOList?: SentTechnology[]; deleteTechnologyIds?: string[] }
  const quantity = Number(body.quantity)
  if (!text(body.productName)) refuse('请输入产品名称')
  // Refuses fractions and NaN as well as zero and negative quantities.
  if (!Number.isInteger(quantity) || quantity <= 0) refuse('产品数量必须大于零')
  const rows = (body.outsourceTechnologyDTOList ?? []).map(
    ({ categoryId, technologyName, deleteMaterialIds, materialList, ...row }): PlanTechnology => {
      // Only leaf categories are searched, so a parent category cannot be chosen. The name sent
      // must equal the catalogue's name for that id.
      const name = leafCategories.find(({ id }) => id === categoryId)?.name
      if (!name || name !== technologyName) refuse('请选择工艺')
      // Gives the stored materials of the same technology, which stay unless they are sent again
      // or named as deleted. Materials without an id get one after the merge.
      const before = old?.technologyVoS.find(({ id }) => id === row.id)
      return {
        ...row,
        id: text(row.id) || call.world.newId('tech'),
        name: { key: categoryId, value: technologyName },
        materialList: merged(before?.materialList, materialList, deleteMaterialIds).map((it) => ({
          ...it,
          id: it.id || call.world.newId('mt'),
        })),
      }
    },
  )
  // Counts the rows sent, not the merged result, so an update must bring at least one technology
  // itself.
  if (!rows.length) refuse('请输入工艺清单')
  // Id and creation time survive an update. Otherwise the number is JH, the day without dashes and
  // a four-digit count over all owners' plans: the 12th plan ends in 0012. A row that is sent
  // replaces the stored row with the same id, and stored rows not mentioned stay in front.
  return {
    owner,
    id: old?.id ?? `JH${day().replaceAll('-', '')}${String(plans(call.world).length + 1).padStart(4, '0')}`,
    gmtCreate: old?.gmtCreate ?? moment(),
    status: planStatus(3),
    quantity,
    productName: text(body.productName),
    specification: text(body.specification),
    deliveryDate: text(body.deliveryDate).slice(0, 10),
    mattersNeedAttention: text(body.mattersNeedAttention),
    technologyCriterion: texts(body.technologyCriterion),
    technologyVoS: merged(old?.technologyVoS, rows, body.deleteTechnologyIds),
  }
}

/**
 * The same demand looks different to each asker: the client gets the list of quotes, while a
 * factory gets the number of quotes and its own price. isAssign is true when the demand is open to
 * named factories only.
 */
function asPoolDemand(demand: Demand, asker: string): PoolDemand {
  const { id, client, technologies, created, visible, quotes } = demand
  // Product, date and prices are taken from the first technology. worksOf refuses an empty choice,
  // so there is one.
  const [work] = technologies
  // Undefined for a factory that has not quoted, and for the client.
  const own = quotes.find(({ enterpriseId }) => enterpriseId === asker)
  const isClient = client.id === asker
  return {
    orderId: id,
    productName: work!.semiFinishedProductsName.replace('半成品', ''),
    deliveryDate: work!.deliveryDate,
    gmtCreate: created,
    enterpriseName: client.name,
    enterprisePhone: client.phone,
    isAssign: Boolean(visible),
    unitPrice: work!.unitPrice,
    quantity: work!.semiFinishedProductsQuantity,
    fixPrice: work!.totalPrice,
    quotedQuantity: quotes.length,
    quotedPrice: own?.quoted,
    quotedListVos: isClient ? quotes.map(({ unitPrice: _, ...quote }) => quote) : [],
  }
}

/**
 * Keyed by customer, one title each: a new application replaces the title of the one before.
 */
const invoices = perWorld((): Map<string, InvoiceTitle & { id: string; [more: string]: unknown }> => new Map())

/**
 * Brings two differently named quantities into one shape, so that feedback and deliver get the
 * same kind of list. A row without the quantity counts as 0.
 */
const countsOf = (rows: unknown, field: string) =>
  (Array.isArray(rows) ? rows : []).map((row: Record<string, unknown>) => ({
    technologyId: text(row.technologyId),
    count: Number(row[field] || 0),
  }))

/**
 * toDataURL gives a promise of an image as a data URL, so the handlers that return this answer
 * asynchronously.
 */
const code = (content: object) => toDataURL(JSON.stringify(content), { width: 480, margin: 1 })

// Whoever gets the link of a factory may have no login.
export const open = {
  'POST /v2/digital/mall/other/getVideoKeys': ({ json }) =>
    Object.fromEntries(texts(json).flatMap((id) => (posterOf(id) ? [[id, `/kolt_rest/space/${posterOf(id)}`]] : []))),
  'GET /v2/digital/mall/outsource/find/factory/getServiceEnterpriseDetailById/{0}/{1}/{2}': ({
    world,
    cookies,
    path: [asker = '', id, at = ''],
  }) => {
    // Longitude comes first in the segment. A segment without a comma leaves lat undefined, and
    // pointOf refuses it.
    const [lng, lat] = at.split(',')
    // An id in the path proves nothing about the caller. It reaches asDetail only if the cookie's
    // token is found among the sessions; otherwise the visitor is treated as having no id.
    const isKnown = people(world).sessions.some(({ token }) => token === cookies.JWT)
    return asDetail(world, found(findFirm(world, id), '工厂不存在'), isKnown ? asker : '', pointOf(lng, lat))
  },
} satisfies AnswersTo<'trading', OpenCall>

export default {
  'GET /administrativeRegion/getById2Top': ({ fields: { id = '' } }) => regionsAbove(id),
  'GET /v2/digital/mall/service/category/{0}/list': ({ fields: { parentId = '0' } }) =>
    categories.filter((category) => category.parentId === parentId),
  'GET /v2/digital/mall/service/category/{0}/leaf/list': () => leafCategories.map(({ id: key, name: value }) => ({ key, value })),
  'GET /v2/digital/mall/other/getRoleByIdentity': (call) => rolesOf(call).map((name) => ({ name })),
  'GET /v2/digital/mall/other/resourcePersonByModelRoleId/{0}/{1}': ({ world, unit, path: [id, role = ''] }) =>
    id === unit.id ? personsWith(world, unit.id, role) : refuse('只能查看本企业的人员'),

  // Factories
  'POST /v2/digital/mall/outsource/find/factory/getServiceEnterpriseList': (call) => {
    const { lng, lat, vagueSearch, region, distance, serviceCategory, enterpriseScale, sortList, size } = bodyOf(call)
    const from = pointOf(lng, lat)
    const wanted = texts(serviceCategory)
    // The filters narrow the list one after another, and each is skipped when its value is not
    // set. wanted matches a firm that offers at least one of the categories. The distance filter
    // follows asServiceEnterprise because it needs the computed distance.
    const all = firms(call.world)
      .filter((firm) => firm.enterpriseName.includes(text(vagueSearch)) && (!region || firm.region === region))
      .filter((firm) => !wanted.length || firm.serviceCategory.some((id) => wanted.includes(id)))
      .filter((firm) => !enterpriseScale || firm.enterpriseScale?.key === Number(enterpriseScale))
      .map((firm) => asServiceEnterprise(firm, from))
      .filter((firm) => !distance || firm.distance <= Number(distance))
    // With [grade DESC, distance ASC], two firms of equal grade give 0 in the first round, and
    // distance then decides. Without sorts, whole steps of 30 are compared: 5 and 28 tie, 45 comes
    // after them.
    const sorts = (Array.isArray(sortList) ? sortList : []) as { property: 'grade' | 'distance'; direction: string }[]
    // A map gets factories from all over the surroundings, not ten from one street.
    const order = (a: (typeof all)[number], b: (typeof all)[number]) =>
      sorts.length
        ? sorts.reduce((found, { property, direction }) => found || (a[property] - b[property]) * (direction === 'DESC' ? -1 : 1), 0)
        : Math.floor(a.distance / 30) - Math.floor(b.distance / 30)
    // At most 10 rows are returned, whatever size asks for, and iTotalRecords still tells how many
    // matched.
    return { aaData: all.toSorted(order).slice(0, Math.min(10, Number(size) || 10)), iTotalRecords: all.length }
  },
  'GET /v2/digital/mall/outsource/find/factory/getEnterpriseWarehouseList/{0}': (call) => {
    // A customer without favourites has no entry yet, which gives an empty list.
    const ids = collections(call.world).get(ownAs(call, call.path[0], customerSide)) ?? []
    const from = pointOf(call.fields.lng, call.fields.lat)
    // The non-null assertion relies on add/collect, which stores only ids of firms it has found.
    return ids.map((id) => asServiceEnterprise(findFirm(call.world, id)!, from))
  },
  'GET /v2/digital/mall/outsource/find/factory/getCollectEnterpriseList/{0}': (call) => {
    const ids = collections(call.world).get(ownAs(call, call.path[0], customerSide)) ?? []
    return ids.map((id) => {
      // The distance is taken from a fixed position, since this request reads none.
      const firm = asServiceEnterprise(findFirm(call.world, id)!, [120.675, 31.299])
      return { ...firm, id: firm.enterpriseId, name: firm.enterpriseName }
    })
  },
  'POST /v2/digital/mall/outsource/find/factory/add/collect/{0}/{1}/{2}': (call) => {
    const owner = ownAs(call, call.path[0], customerSide)
    const { enterpriseId } = found(findFirm(call.world, call.path[1]), '工厂不存在')
    // Stores the id from the firm found, not the text from the path. The new id goes first, and
    // the Set removes its older copy, so a list has no duplicates.
    collections(call.world).set(owner, [...new Set([enterpriseId, ...(collections(call.world).get(owner) ?? [])])])
  },
  'POST /v2/digital/mall/outsource/find/factory/cancelCollect/{0}/{1}/{2}': (call) => {
    const owner = ownAs(call, call.path[0], customerSide)
    // A new list without the id replaces the old one; an unknown id or a customer without
    // favourites causes no error.
    collections(call.world).set(
      owner,
      (collections(call.world).get(owner) ?? []).filter((id) => id !== call.path[1]),
    )
  },

  // Plans
  'GET /v2/digital/mall/outsource/find/factory/getProcessPlanList/{0}': (call) => {
    const owner = ownAs(call, call.path[0], customerSide)
    const { status } = call.fields
    // A missing status returns plans in every status. The rows leave out technologyVoS, which the
    // detail request includes.
    return plans(call.world)
      .filter((plan) => plan.owner === owner && (!status || plan.status.key === Number(status)))
      .map(({ technologyVoS: _, ...plan }) => plan)
  },
  'GET /v2/digital/mall/outsource/find/factory/getProcessPlanDetailById/{0}': ({ world, unit, path: [id] }) =>
    found(
      plans(world).find((plan) => plan.id === id && plan.owner.endsWith(`-${unit.id}`)),
      '计划不存在',
    ),
  'GET /v2/digital/mall/outsource/find/factory/getTechnologyList/{0}/{1}': (call) => {
    const owner = ownAs(call, call.path[0], customerSide)
    // Plans with status key 2 offer no rows here. Every other plan adds one row for each of its
    // technologies.
    return plans(call.world)
      .filter((plan) => plan.owner === owner && plan.status.key !== 2)
      .flatMap(({ technologyVoS }) => technologyVoS.map(asTechnologyRow))
  },
  'POST /v2/digital/mall/outsource/find/factory/create/processPlan/{0}': (call) =>
    void plans(call.world).unshift(planOf(call, ownAs(call, call.path[0], customerSide))),
  'POST /v2/digital/mall/outsource/find/factory/update/processPlan/{0}': (call) => {
    const owner = ownAs(call, call.path[0], customerSide)
    const all = plans(call.world)
    // Another customer's plan gives -1 as well, so the answer does not tell whether it exists.
    const at = all.findIndex((plan) => plan.id === bodyOf(call).id && plan.owner === owner)
    if (at < 0) refuse('计划不存在')
    // planOf gives status 3 to new and updated plans, so a plan can be edited repeatedly until its
    // status changes.
    if (all[at]!.status.key !== 3) refuse('计划已开始，不能修改')
    // The right-hand side is computed first, so a refused body leaves the stored plan in place.
    all[at] = planOf(call, owner, all[at])
  },

  // New orders and demands
  'GET /v2/digital/mall/order/operation/createOrderBaseInfo/{0}/{1}': (call) => {
    // Although it is a GET, this reserves an order number through numberFor. createOrder later
    // compares codeId with it.
    const owner = ownAs(call, call.path[0], customerSide)
    const firm = found(findFirm(call.world, call.path[1]), '工厂不存在')
    const { enterpriseId: serviceEnterpriseId, enterpriseName: serviceEnterpriseName, payType } = firm
    return {
      enterpriseId: owner,
      enterpriseName: call.unit.name,
      serviceEnterpriseId,
      serviceEnterpriseName,
      orderId: numberFor(call.world, owner),
      payType,
    }
  },
  'GET /v2/digital/mall/order/operation/createQrOrderBaseInfo/{0}': (call) => {
    // The factory stays blank, because the order is made before it is known who will scan the
    // code. The number is reserved as for a named factory.
    const owner = ownAs(call, call.path[0], customerSide)
    return {
      enterpriseId: owner,
      enterpriseName: call.unit.name,
      serviceEnterpriseId: '',
      serviceEnterpriseName: '',
      orderId: numberFor(call.world, owner),
      technologyCriterion: [],
      technologyVOList: [],
    }
  },
  'GET /v2/digital/mall/order/operation/getDispatchOrderInfo/{0}': ({ world, path: [id] }) => {
    const { about, service, status } = found(
      trade(world).orders.find((it) => it.id === id),
      '订单不存在',
    )
    // Only status 1 is open for acceptance; this stops the form from being shown for an order that
    // has moved on.
    if (status !== 1) refuse('订单已被接单或已取消')
    // type and payType count from 1 and the lists from 0, so type 2 reads workTypes[1]. payType is
    // wrapped in a list here.
    return {
      enterpriseId: about.client.id,
      enterpriseName: about.client.name,
      orderId: about.id,
      serviceEnterpriseId: service?.id ?? null,
      serviceEnterpriseName: service?.name,
      type: workTypes[about.type - 1]!,
      payType: [payTypes[about.payType - 1]!],
      settlePeriod: about.settlePeriod,
      technologyCriterion: about.technologyCriterion,
      technologyVOList: about.technologies,
    }
  },
  'POST /v2/digital/mall/order/operation/createOrder': (call) => {
    const body = bodyOf(call)
    const { world } = call
    const owner = ownAs(call, body.clientEnterpriseId, customerSide)
    const kind = Number(body.orderType)
    // termsOf and worksOf check the body while nothing is stored yet, so a refusal leaves the
    // reserved number usable.
    const order = { client: partyOf(world, owner), ...termsOf(body), ...worksOf(call, owner, body.technologyIdList) }
    // Kind 3 is published as a demand and returns early, without using the reserved order number.
    if (kind === 3) {
      // Undefined means open to all factories. An empty list would hide the demand from every
      // factory, so the next line refuses it.
      const visible = Number(body.publishMode) === 2 ? texts(body.visibleEnterprise) : undefined
      if (visible && !visible.length) refuse('请选择可见企业')
      // The first two characters of a fresh number are replaced by XQ. unshift keeps the newest
      // demand first, which quoteDemand relies on.
      trade(world).demands.unshift({ ...order, id: `XQ${nextNumber(world).slice(2)}`, created: moment(), visible, quotes: [] })
      return {}
    }
    const id = text(body.codeId)
    // Sending the same order twice fails here the second time, because the reservation is deleted
    // after the first. Without a reservation the stored value is undefined, which no text equals.
    if (reserved(world).get(owner) !== id) refuse('订单编号已失效，请重新派单')
    // Only kind 1 names its factory now. In the other case service stays undefined until
    // receivingOrder hands a party to accept.
    const service = kind === 1 ? partyOf(world, found(findFirm(world, body.serviceEnterpriseId), '工厂不存在').enterpriseId) : undefined
    trade(world).orders.unshift(new TradeOrder(world, { ...order, id, service }))
    // Deleted only after the order is in the list, so a constructor that throws does not use up
    // the number.
    reserved(world).delete(owner)
    return {}
  },
  'GET /v2/digital/mall/order/operation/receivingOrder/{0}/{1}': (call) => {
    const own = ownAs(call, call.path[1], factorySide)
    // The order is searched directly and not through orderOf, which refuses callers who are not
    // yet a party to it, and that is the normal case for a factory scanning a code.
    found(
      trade(call.world).orders.find((it) => it.id === call.path[0]),
      '订单不存在',
    ).accept(partyOf(call.world, own))
    return {}
  },
  'GET /v2/digital/mall/order/operation/getRequirementPoolList/{0}': (call) => {
    const id = call.path[0]!
    // A customer sees its own demands. A factory sees those open to all and those whose visible
    // list contains its id.
    const isCustomer = ownSide(call, id) === customerSide
    return trade(call.world)
      .demands.filter(({ client, visible }) => (isCustomer ? client.id === id : !visible || visible.includes(id)))
      .map((demand) => asPoolDemand(demand, id))
  },
  'GET /v2/digital/mall/order/operation/getRequirementPoolDetail/{0}': ({ world, path: [id] }): PoolDemandDetail => {
    const { client, type, payType, settlePeriod, technologies, technologyCriterion } = demandOf(world, id)
    // The answer calls the field name, so technologyName is taken out and renamed.
    const { technologyName: name, ...work } = technologies[0]!
    return {
      clientEnterpriseName: client.name,
      payType: payTypes[payType - 1]!,
      accountingPeriodSetting: settlePeriod,
      type: workTypes[type - 1]!,
      deliveryDate: work.deliveryDate,
      technology: { ...work, name },
      technologyCriterion,
    }
  },
  'POST /v2/digital/mall/order/operation/quotedPrice': (call) => {
    const { orderId, unitPrice, totalPrice, quotationEnterpriseId } = bodyOf(call)
    const own = ownAs(call, quotationEnterpriseId, factorySide)
    // The checks on price, visibility and repeated quotes are in quote, which the quoteDemand
    // control uses too.
    quote(call.world, text(orderId), own, Number(unitPrice), Number(totalPrice))
    return {}
  },
  'POST /v2/digital/mall/order/operation/dispatchOrder': (call) => {
    mustBe(call, '工艺员', '生产负责人')
    // The customer is not named in the request, so it is read from the demand and then checked
    // with ownAs.
    const demand = demandOf(call.world, call.fields.orderId)
    ownAs(call, demand.client.id, customerSide)
    // Looked up before the demand is removed, so a quote that is gone leaves the demand open.
    const chosen = found(
      demand.quotes.find(({ quotedId }) => quotedId === call.fields.quotationId),
      '报价已撤回',
    )
    const { demands, orders } = trade(call.world)
    // Once removed, the demand can be neither quoted nor dispatched again, because demandOf no
    // longer finds it.
    demands.splice(demands.indexOf(demand), 1)
    const [work] = demand.technologies
    // The chosen quote replaces the prices the customer had set: unitPrice is per piece and quoted
    // is the total.
    const technologies = [{ ...work!, unitPrice: chosen.unitPrice, totalPrice: chosen.quoted }]
    // The order keeps the demand's id and terms, but its creation time is the moment of dispatch.
    orders.unshift(
      new TradeOrder(call.world, { ...demand, created: moment(), technologies, service: partyOf(call.world, chosen.enterpriseId) }),
    )
    return {}
  },
  'POST /v2/digital/mall/order/operation/cancelDispatchOrder/{0}/{1}': (call) => {
    ownAs(call, call.path[1], customerSide)
    mustBe(call, '工艺员', '生产负责人')
    const { demands } = trade(call.world)
    // The id may belong to a demand or to an order. A demand is simply taken out of the list; when
    // none matches, the id is tried as an order, which decides in cancel and remains stored.
    const at = demands.findIndex(({ id, client }) => id === call.path[0] && client.id === call.path[1])
    if (at >= 0) demands.splice(at, 1)
    else orderOf(call, call.path[0], customerSide).cancel()
    return {}
  },
  'GET /v2/digital/mall/order/operation/createQRCodeByOrder/{0}': (call) =>
    code({ tag: 'outsourceOrder', orderId: orderOf(call, call.path[0], customerSide).id }),
  'GET /v2/digital/mall/order/operation/createEnterpriseQRCode/{0}': (call) =>
    code({ tag: 'outsourceEnterprise', id: ownAs(call, call.path[0], factorySide) }),

  // An order's life
  'POST /v2/digital/mall/order/operation/getOrderList': (call) => {
    const { enterpriseId, orderStatus, vagueSearch } = bodyOf(call)
    // ownSide settles on which side the enterprise asks, and the filter below compares that party.
    // An enterprise on both sides thus sees one side's orders at a time.
    const side = ownSide(call, enterpriseId) === customerSide ? 'client' : 'service'
    const status = Number(orderStatus) || 0
    const word = text(vagueSearch)
    // Status is filtered on the order itself, the search word on the row, because only the row has
    // enterpriseName. The newest come first, and paged gets the sorted list.
    const rows = trade(call.world)
      .orders.filter((order) => (side === 'client' ? order.about.client.id : order.service?.id) === enterpriseId)
      .filter((order) => !status || order.status === status)
      .map((order) => order.asRow(side))
      .filter(({ id, enterpriseName }) => !word || id.includes(word) || enterpriseName.includes(word))
      .toSorted((a, b) => b.gmtCreate.localeCompare(a.gmtCreate))
    return paged(rows, call.fields)
  },
  'GET /v2/digital/mall/order/operation/getOrderDetail/{0}': (call) => orderOf(call, call.path[0]).asRecord(),
  'POST /v2/digital/mall/outsource/schedule/picking/initiate': (call) => {
    mustBe(call, '生产负责人')
    const { orderId, address, contactsName, contactsPhone, resStartPickingDate, resEndPickingDate, resPickingDate } = bodyOf(call)
    const days = (resPickingDate ?? []) as OfferedPickingDay[]
    // A list of days in which none has an hour could not be booked, so it is refused like an empty
    // list.
    if (!days.some(({ pickingTimeList }) => pickingTimeList.length)) refuse('请设置领料时间')
    // Address and contact are checked while the argument is built, so a blank one is refused
    // before the order changes. The phone number may be empty.
    orderOf(call, orderId, customerSide).offerPicking({
      address: text(address) || refuse('请输入领料地址'),
      contactsName: text(contactsName) || refuse('请选择联系人'),
      contactsPhone: text(contactsPhone),
      from: text(resStartPickingDate),
      to: text(resEndPickingDate),
      days,
    })
    return {}
  },
  'GET /v2/digital/mall/outsource/schedule/picking/schedule/{0}/{1}': (call) => {
    // The path gives a picking id, and orders without a picking are passed over.
    const order = found(
      trade(call.world).orders.find(({ picking: it }) => it?.id === call.path[1]),
      '领料单不存在',
    )
    // Checks that the caller belongs to the order just found; the returned order is not needed.
    orderOf(call, order.id)
    // Covers all orders of this customer, since its warehouse hours are shared between the
    // factories. flatMap leaves out orders with no booked hour.
    const taken = trade(call.world).orders.filter(({ about }) => about.client.id === order.about.client.id)
    return { scheduledDateList: taken.flatMap(({ picking: it }) => it?.pickingDate ?? []), resPickingDate: order.picking!.offered }
  },
  'POST /v2/digital/mall/outsource/schedule/picking/schedule': (call) => {
    mustBe(call, '业务员')
    const { orderId, reservationPickingDate, pickingPeopleName, pickingPeoplePhone } = bodyOf(call)
    const order = orderOf(call, orderId, factorySide)
    const hour = text(reservationPickingDate)
    // Compares with the bookings of all factories for this customer, by exact text. It has to run
    // before book, which sets the value compared here.
    const isTaken = trade(call.world).orders.some((it) => it.about.client.id === order.about.client.id && it.picking?.pickingDate === hour)
    if (isTaken) refuse('该时间已被预约，请重新选择')
    order.book(hour, { name: text(pickingPeopleName) || refuse('请选择领料人'), phone: text(pickingPeoplePhone) })
    return {}
  },
  'POST /v2/digital/mall/outsource/schedule/picking/confirm/{0}/{1}': (call) => {
    mustBe(call, '仓库管理员')
    // Everything except 1 is read as 2, so the method gets one of two values.
    return orderOf(call, call.path[1], customerSide).choosePicking(Number(call.path[0]) === 1 ? 1 : 2)
  },
  'POST /v2/digital/mall/outsource/schedule/picking/confirm': (call) => {
    mustBe(call, '仓库管理员')
    const { orderId, voucher, signPersonId } = bodyOf(call)
    orderOf(call, orderId, customerSide).confirmPicking(call.person, texts(voucher), text(signPersonId))
    return {}
  },
  'POST /v2/digital/mall/outsource/schedule/picking/getPickingOrderVoucher/{0}': (call) => ({
    voucher: [orderOf(call, call.path[0]).bill],
  }),
  'POST /v2/digital/mall/outsource/schedule/picking/confirmSign/{0}/{1}/{2}': (call) => {
    mustBe(call, '业务员')
    const [id, file = '', signer = ''] = call.path
    // The slip's id leads to the order; orderOf then demands that the caller is its factory.
    const order = found(
      trade(call.world).orders.find((it) => it.picking?.id === id),
      '领料单不存在',
    )
    orderOf(call, order.id, factorySide).signPicking(call.person, file, signer)
    return {}
  },
  'POST /v2/digital/mall/outsource/sample/send/message/{0}': (call) => {
    mustBe(call, '业务员')
    orderOf(call, call.path[0], factorySide).askInspection()
    // Returns a finished Response because the notice to the user is in msg, which a plain return
    // value does not set here.
    return Response.json({ code: 0, msg: '已通知对方质检样品', data: {} })
  },
  'POST /v2/digital/mall/outsource/sample/inspection': (call) => {
    mustBe(call, '质检员')
    const { orderId, serviceManner, serviceQuality, deliverySpeed } = bodyOf(call)
    // Asking for "not within 1 to 5" also catches missing scores, as NaN fails both comparisons.
    // "Below 1 or above 5" would let them pass.
    if ([serviceManner, serviceQuality, deliverySpeed].some((score) => !(Number(score) >= 1 && Number(score) <= 5))) refuse('请选择评分')
    orderOf(call, orderId, customerSide).inspect()
    return {}
  },
  'POST /v2/digital/mall/outsource/feedback/add/information': (call) => {
    mustBe(call, '业务员')
    const { orderId, feedbackDate, feedbackNumbers } = bodyOf(call)
    // The date is optional; a blank one becomes undefined.
    orderOf(call, orderId, factorySide).feedback(countsOf(feedbackNumbers, 'feedbackNum'), text(feedbackDate) || undefined)
    return {}
  },
  'POST /v2/digital/mall/outsource/delivery/apply': (call) => {
    mustBe(call, '业务员')
    const { orderId, applyDate, deliveryTechnology, contactsName } = bodyOf(call)
    // The contact must be filled in, though deliver gets only the quantities and the date.
    if (!text(contactsName)) refuse('请选择交货人')
    orderOf(call, orderId, factorySide).deliver(countsOf(deliveryTechnology, 'deliveryQuantity'), text(applyDate) || undefined)
    return {}
  },
  'POST /v2/digital/mall/outsource/delivery/confirm': (call) => {
    mustBe(call, '生产负责人')
    const { orderId, deliveryId, address, deliveryDate } = bodyOf(call)
    orderOf(call, orderId, customerSide).receive(deliveryId, text(address), text(deliveryDate) || undefined)
    return {}
  },
  'POST /v2/digital/mall/outsource/delivery/score': (call) => {
    mustBe(call, '质检员')
    const { orderId, deliveryId, deliveryQuality } = bodyOf(call)
    // A missing quality is NaN and is refused by the negated range.
    if (!(Number(deliveryQuality) >= 1 && Number(deliveryQuality) <= 5)) refuse('请选择质量评分')
    orderOf(call, orderId, customerSide).score(deliveryId)
    return {}
  },
  'POST /v2/digital/mall/order/operation/sendTradeOrder': (call) => {
    mustBe(call, '财务')
    const ids = text(call.fields.deliveryIds).split(',').filter(Boolean)
    // The first delivery id finds the order, and trade gets the full list. An empty list has no
    // first id, so no delivery matches.
    const order = found(
      trade(call.world).orders.find(({ deliveries }) => deliveries.some(({ id }) => id === ids[0])),
      '交货单不存在',
    )
    const { id, created } = orderOf(call, order.id, customerSide).trade(ids)
    return { tradeOrderId: id, gmtCreate: created }
  },
  'POST /v2/digital/mall/outsource/earnings/cancelPay/{0}': (call) => {
    mustBe(call, '财务')
    // A payment is stored inside its order, so the order is found through its trades before the
    // payment can be dropped.
    const order = found(
      trade(call.world).orders.find(({ trades }) => trades.some(({ id }) => id === call.path[0])),
      '支付单不存在',
    )
    orderOf(call, order.id, customerSide).dropTrade(call.path[0])
    return {}
  },
  'GET /v2/digital/mall/order/operation/getReceiptInfo/{0}': (call) => {
    const owner = ownAs(call, call.path[0], customerSide)
    return invoices(call.world).get(owner) ?? null
  },
  'POST /v2/digital/mall/order/operation/applyInvoice': (call) => {
    mustBe(call, '工艺员', '生产负责人')
    const { orderId, outsourceEnterprise, ...title } = bodyOf(call) as unknown as InvoiceTitle & {
      orderId: string
      outsourceEnterprise: string
    }
    const owner = ownAs(call, outsourceEnterprise, customerSide)
    if (!text(title.receiptTitle)) refuse('请输入名称')
    // Has to succeed before the title is stored; if it throws, getReceiptInfo still returns the
    // earlier title.
    orderOf(call, orderId, customerSide).applyInvoice()
    // What the server remembers names the order it came from.
    invoices(call.world).set(owner, {
      ...title,
      id: 'title-1',
      orderId,
      outsourceEnterprise,
      outsourceEnterpriseId: owner,
      systemId: call.unit.uniqueCode,
      gmtCreate: moment(),
      gmtModified: moment(),
    })
    return {}
  },
  'POST /v2/digital/mall/order/operation/saveOrderScore': (call) => {
    mustBe(call, '工艺员', '生产负责人')
    const { orderId, price } = bodyOf(call)
    orderOf(call, orderId, customerSide).rate(Number(price))
    return {}
  },
} satisfies AnswersTo<'trading'>

/**
 * Adds one factory's offer to a demand, for both the request and the quoteDemand control. The
 * checks all precede the push, so a refused offer leaves the demand unchanged.
 */
function quote(world: World, id: string, own: string, unitPrice: number, totalPrice: number): void {
  const demand = demandOf(world, id)
  // A price that is missing or not a number is NaN, and NaN > 0 is false, so it is refused
  // together with zero and negative prices.
  if (!(unitPrice > 0) || !(totalPrice > 0)) refuse('请输入报价')
  if (demand.visible && !demand.visible.includes(own)) refuse('该需求未向贵企业开放')
  // A factory has at most one quote per demand, which lets asPoolDemand look for its own with a
  // single find.
  if (demand.quotes.some(({ enterpriseId }) => enterpriseId === own)) refuse('已报价，请勿重复提交')
  const { name, logo } = partyOf(world, own)
  // quoted holds the total and unitPrice the price per piece. dispatchOrder finds the offer by
  // quotedId and copies both prices into the order.
  demand.quotes.push({
    enterpriseId: own,
    enterpriseName: name,
    enterpriseLogo: logo,
    quoted: totalPrice,
    quotedId: world.newId('q'),
    unitPrice,
  })
}

export const controls = {
  /** Factories offer a price on the newest demand of 李敏's enterprise (`?count=3`), or on the one that `id` names. */
  quoteDemand: (world, { id, count = '1' }) => {
    // Demands are added at the front, so the first match is the newest one.
    const demand = found(
      trade(world).demands.find((it) => (id ? it.id === id : it.client.id === 'c-u1001')),
      '没有需求',
    )
    const [work] = demand.technologies
    // Leaves out the factories that quote would refuse, which have already quoted or are not on
    // the visible list, since one refusal would end the loop below early.
    const others = firms(world).filter(
      ({ enterpriseId }) =>
        enterpriseId !== 's-u1001' &&
        !demand.quotes.some((it) => it.enterpriseId === enterpriseId) &&
        (!demand.visible || demand.visible.includes(enterpriseId)),
    )
    // If fewer factories remain than count asks for, those that remain make an offer.
    for (const [i, { enterpriseId }] of others.slice(0, Number(count)).entries()) {
      // Offers start at 90% of the customer's unit price and rise by 5 points each: a price of 10
      // gives 9, 9.5 and 10. Rounding is to two decimals.
      const price = Math.round(work!.unitPrice * (0.9 + i * 0.05) * 100) / 100
      // The total is computed from the rounded unit price, so the two agree: 9.5 for 3 pieces
      // gives 28.5.
      quote(world, demand.id, enterpriseId, price, Math.round(price * work!.semiFinishedProductsQuantity * 100) / 100)
    }
    return { demand: demand.id, quotes: demand.quotes.length }
  },
  /** The other side takes its next step in an order (`?id=…`), or in the newest one that waits for it. */
  tradeStep: (world, { id }) => {
    // createOrder and dispatchOrder add at the front, so the search goes from the newest order to
    // older ones.
    for (const order of trade(world).orders) {
      // False for orders other than the one named; otherwise nextStep tells whether the other side
      // has something to do.
      const step = (!id || order.id === id) && nextStep(world, order)
      if (!step) continue
      // The second element performs the step and the first describes it. Only one step is taken
      // per call.
      step[1]()
      return { order: order.id, did: step[0] }
    }
    // Reached when no matching order waits for the other side, which includes an id that no order
    // has.
    return refuse('现在轮到您这一方')
  },
  /** How many minutes a trade order waits for its payment. */
  payWithin: (_, { minutes = '30' }) => void (patience.ms = Number(minutes) * 60_000),
} satisfies Controls
