/*
 * Carries outsourced work from a customer's plans to an order with a factory. createOrder either
 * makes a TradeOrder directly or publishes a demand to the pool, where factories bid through quote
 * until dispatchOrder turns the chosen bid into an order. Demands, orders and reserved numbers are
 * shared state per world: createOrderBaseInfo must reserve a number before createOrder can use it,
 * and a demand leaves the pool when it is dispatched or cancelled. Handlers first check that the
 * enterprise id in the request is the caller's own, on the customer or the factory side.
 */
import { toDataURL } from 'qrcode'
import type { PoolDemand, PoolDemandDetail } from '../../src/http/groups/trading'
import { bodyOf, ensureFound, refuse, text, texts, type HandlersFor, type Call, type Controls, type World } from '../core'
import { timestamp } from '../sample'
import { customerSide, factorySide, findFirm, firms, requireOwnId, requireOwnSide, payTypes, workTypes } from '../trading/firms'
import { TradeOrder } from '../trading/order'
import { asTechnologyRow } from '../trading/plans'
import { beginPlans, nextNumber, orderOf, partyOf, currentPlans, reservedNumbers, tradeRecords, type Demand } from '../trading/records'
import { requireRole } from '../trading/roles'

/**
 * A demand is removed from the list once it is withdrawn or dispatched, so a failed search means
 * one of these, or an unknown id.
 */
const demandOf = (world: World, id: unknown) =>
  ensureFound(
    tradeRecords(world).demands.find((it) => it.id === text(id)),
    '需求已撤回或已派单',
  )

/** The order number in the wizard stays reserved until an order uses it. */
function numberFor(world: World, owner: string): string {
  // Reopening the wizard returns the same number instead of using up another one. The map holds
  // one number per owner, and createOrder clears it.
  const reservedNumber = reservedNumbers(world).get(owner)
  if (reservedNumber) return reservedNumber
  const newNumber = nextNumber(world)
  reservedNumbers(world).set(owner, newNumber)
  return newNumber
}

function selectedTechnologies(call: Call, owner: string, ids: unknown) {
  // Plans whose status key is 2 are left out, as are those of other owners, so their technologies
  // can't be ordered.
  const openPlans = currentPlans(call.world).filter((plan) => plan.owner === owner && plan.status.key !== 2)
  const selectedIds = texts(ids)
  const rows = openPlans.flatMap(({ technologyVoS }) => technologyVoS).filter(({ id }) => selectedIds.includes(id))
  // Fewer rows than ids means that some id matched nothing in the open plans; the whole selection
  // is then refused rather than partly ordered. A repeated id also fails: two equal ids find one
  // row.
  if (!rows.length || rows.length < selectedIds.length) refuse('请选择工艺')
  // planIds names the plans that contributed a row, which createOrder passes to beginPlans.
  return {
    technologies: rows.map(asTechnologyRow),
    planIds: openPlans.filter(({ technologyVoS }) => technologyVoS.some(({ id }) => selectedIds.includes(id))).map(({ id }) => id),
  }
}

function termsOf(body: Record<string, unknown>) {
  const [type, payType] = [Number(body.type), Number(body.payType)]
  // The `return` lets TypeScript narrow `type` to 1 or 2 for the lines that follow; the next line
  // does the same for payType.
  if (type !== 1 && type !== 2) return refuse('请选择加工类型')
  if (payType !== 1 && payType !== 2) return refuse('请选择支付方式')
  const period = Number(body.accountingPeriodSetting)
  // A period is required for payType 1 and must be one of the listed values; NaN from a missing
  // field isn't among them. For payType 2 whatever was sent is dropped.
  if (payType === 1 && ![7, 15, 30, 45, 60, 90].includes(period)) refuse('请选择账期')
  return { type, payType, settlePeriod: payType === 1 ? period : undefined, technologyCriterion: texts(body.technologyCriterion) } as const
}

/**
 * The row depends on who looks at it. quotedPrice is the viewer's own bid, if there is one. The
 * client gets the list of bids without their unit prices, while other viewers get an empty list
 * but still see the number of bids.
 */
function asPoolDemand(demand: Demand, viewerId: string): PoolDemand {
  const { id, client, technologies, created, visibleTo, quotes } = demand
  // The first technology stands for the whole demand, so a demand must have at least one;
  // selectedTechnologies sees to that.
  const [technology] = technologies
  const ownQuote = quotes.find(({ enterpriseId }) => enterpriseId === viewerId)
  const isClient = client.id === viewerId
  return {
    orderId: id,
    productName: technology!.semiFinishedProductsName.replace('半成品', ''),
    deliveryDate: technology!.deliveryDate,
    gmtCreate: created,
    enterpriseName: client.name,
    enterprisePhone: client.phone,
    isAssign: Boolean(visibleTo),
    unitPrice: technology!.unitPrice,
    quantity: technology!.semiFinishedProductsQuantity,
    fixPrice: technology!.totalPrice,
    quotedQuantity: quotes.length,
    quotedPrice: ownQuote?.quoted,
    quotedListVos: isClient ? quotes.map(({ unitPrice: _, ...quote }) => quote) : [],
  }
}

/**
 * Returns a promise of a data URL. The `tag` in the content tells the scanning client whether the
 * id belongs to an order or to an enterprise.
 */
const code = (content: object) => toDataURL(JSON.stringify(content), { width: 480, margin: 1 })

export default {
  'GET /v2/digital/mall/order/operation/createOrderBaseInfo/{0}/{1}': (call) => {
    const owner = requireOwnId(call, call.path[0], customerSide)
    const firm = ensureFound(findFirm(call.world, call.path[1]), '工厂不存在')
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
    const owner = requireOwnId(call, call.path[0], customerSide)
    // The factory fields stay blank because a QR order is created before it is known who will
    // accept it.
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
    const { details, service, status } = ensureFound(
      tradeRecords(world).orders.find((it) => it.id === id),
      '订单不存在',
    )
    // An order can be opened for acceptance while its status is 1; afterwards its details are
    // withheld.
    if (status !== 1) refuse('订单已被接单或已取消')
    // The stored type and payType count from 1 and the label arrays from 0, hence the subtraction.
    return {
      enterpriseId: details.client.id,
      enterpriseName: details.client.name,
      orderId: details.id,
      serviceEnterpriseId: service?.id ?? null,
      serviceEnterpriseName: service?.name,
      type: workTypes[details.type - 1]!,
      payType: [payTypes[details.payType - 1]!],
      settlePeriod: details.settlePeriod,
      technologyCriterion: details.technologyCriterion,
      technologyVOList: details.technologies,
    }
  },
  'POST /v2/digital/mall/order/operation/createOrder': (call) => {
    const body = bodyOf(call)
    const { world } = call
    const owner = requireOwnId(call, body.clientEnterpriseId, customerSide)
    const kind = Number(body.orderType)
    // Terms and technologies are checked before the branch, so demands and orders follow the same
    // rules and a refusal leaves the records untouched.
    const order = { client: partyOf(world, owner), ...termsOf(body), ...selectedTechnologies(call, owner, body.technologyIdList) }
    if (kind === 3) {
      // Undefined means open to every factory, whereas a list restricts the demand to its members.
      // An empty list would hide it from all of them and is therefore refused.
      const visibleTo = Number(body.publishMode) === 2 ? texts(body.visibleEnterprise) : undefined
      if (visibleTo && !visibleTo.length) refuse('请选择可见企业')
      // Takes a number of its own with the first two characters replaced, as "AB0007" would become
      // "XQ0007". The owner's reserved number remains available for a later order.
      tradeRecords(world).demands.unshift({ ...order, id: `XQ${nextNumber(world).slice(2)}`, created: timestamp(), visibleTo, quotes: [] })
      beginPlans(world, order.planIds)
      return {}
    }
    const id = text(body.codeId)
    // The number must be the one currently reserved for this owner. It is deleted once the order
    // exists, so submitting the same form twice is refused the second time.
    if (reservedNumbers(world).get(owner) !== id) refuse('订单编号已失效，请重新派单')
    // Kind 1 names its factory now. Other kinds leave `service` undefined, and receivingOrder
    // supplies the factory through accept.
    const service =
      kind === 1 ? partyOf(world, ensureFound(findFirm(world, body.serviceEnterpriseId), '工厂不存在').enterpriseId) : undefined
    tradeRecords(world).orders.unshift(new TradeOrder(world, { ...order, id, service }))
    reservedNumbers(world).delete(owner)
    beginPlans(world, order.planIds)
    return {}
  },
  'GET /v2/digital/mall/order/operation/receivingOrder/{0}/{1}': (call) => {
    const factoryId = requireOwnId(call, call.path[1], factorySide)
    ensureFound(
      tradeRecords(call.world).orders.find((it) => it.id === call.path[0]),
      '订单不存在',
    ).accept(partyOf(call.world, factoryId))
    return {}
  },
  'GET /v2/digital/mall/order/operation/getRequirementPoolList/{0}': (call) => {
    const id = call.path[0]!
    const isCustomer = requireOwnSide(call, id) === customerSide
    // Customers see their own demands; factories see those open to everyone and those that list
    // them.
    return tradeRecords(call.world)
      .demands.filter(({ client, visibleTo }) => (isCustomer ? client.id === id : !visibleTo || visibleTo.includes(id)))
      .map((demand) => asPoolDemand(demand, id))
  },
  'GET /v2/digital/mall/order/operation/getRequirementPoolDetail/{0}': ({ world, path: [id] }): PoolDemandDetail => {
    const { client, type, payType, settlePeriod, technologies, technologyCriterion } = demandOf(world, id)
    // Moves technologyName to `name` and keeps the other fields as they are.
    const { technologyName: name, ...technology } = technologies[0]!
    return {
      clientEnterpriseName: client.name,
      payType: payTypes[payType - 1]!,
      accountingPeriodSetting: settlePeriod,
      type: workTypes[type - 1]!,
      deliveryDate: technology.deliveryDate,
      technology: { ...technology, name },
      technologyCriterion,
    }
  },
  'POST /v2/digital/mall/order/operation/quotedPrice': (call) => {
    const { orderId, unitPrice, totalPrice, quotationEnterpriseId } = bodyOf(call)
    const factoryId = requireOwnId(call, quotationEnterpriseId, factorySide)
    quote(call.world, text(orderId), factoryId, Number(unitPrice), Number(totalPrice))
    return {}
  },
  'POST /v2/digital/mall/order/operation/dispatchOrder': (call) => {
    requireRole(call, '工艺员', '生产负责人')
    const demand = demandOf(call.world, call.fields.orderId)
    // The demand must be loaded first, because its client id is what the caller's enterprise is
    // checked against.
    requireOwnId(call, demand.client.id, customerSide)
    const selectedQuote = ensureFound(
      demand.quotes.find(({ quotedId }) => quotedId === call.fields.quotationId),
      '报价已撤回',
    )
    const { demands, orders } = tradeRecords(call.world)
    // Comes after the quote has been found, so a withdrawn quote leaves the demand in the pool.
    demands.splice(demands.indexOf(demand), 1)
    const [technology] = demand.technologies
    // The order takes over the winning bid's prices in place of the customer's, and contains the
    // demand's first technology.
    const technologies = [{ ...technology!, unitPrice: selectedQuote.unitPrice, totalPrice: selectedQuote.quoted }]
    // Spreading the demand passes on its id, so the order keeps the number that the customer
    // already knows; `created` is renewed.
    orders.unshift(
      new TradeOrder(call.world, {
        ...demand,
        created: timestamp(),
        technologies,
        service: partyOf(call.world, selectedQuote.enterpriseId),
      }),
    )
    return {}
  },
  'POST /v2/digital/mall/order/operation/cancelDispatchOrder/{0}/{1}': (call) => {
    requireOwnId(call, call.path[1], customerSide)
    requireRole(call, '工艺员', '生产负责人')
    const { demands } = tradeRecords(call.world)
    const at = demands.findIndex(({ id, client }) => id === call.path[0] && client.id === call.path[1])
    // Pool demands are tried first; an id that isn't among this client's demands is treated as an
    // order. Without the check for -1, splice would remove the last demand.
    if (at >= 0) demands.splice(at, 1)
    else orderOf(call, call.path[0], customerSide).cancel()
    return {}
  },
  'GET /v2/digital/mall/order/operation/createQRCodeByOrder/{0}': (call) =>
    code({ tag: 'outsourceOrder', orderId: orderOf(call, call.path[0], customerSide).id }),
  'GET /v2/digital/mall/order/operation/createEnterpriseQRCode/{0}': (call) =>
    code({ tag: 'outsourceEnterprise', id: requireOwnId(call, call.path[0], factorySide) }),
} satisfies HandlersFor<'trading'>

function quote(world: World, id: string, factoryId: string, unitPrice: number, totalPrice: number): void {
  const demand = demandOf(world, id)
  // Written as negated comparisons so that NaN from a missing or malformed price is refused along
  // with zero and negative values.
  if (!(unitPrice > 0) || !(totalPrice > 0)) refuse('请输入报价')
  if (demand.visibleTo && !demand.visibleTo.includes(factoryId)) refuse('该需求未向贵企业开放')
  // Each factory may bid once per demand; asPoolDemand relies on this when it looks up the
  // viewer's own quote.
  if (demand.quotes.some(({ enterpriseId }) => enterpriseId === factoryId)) refuse('已报价，请勿重复提交')
  const { name, logo } = partyOf(world, factoryId)
  // The new quotedId is what dispatchOrder later receives as quotationId. `quoted` is the total,
  // not the unit price.
  demand.quotes.push({
    enterpriseId: factoryId,
    enterpriseName: name,
    enterpriseLogo: logo,
    quoted: totalPrice,
    quotedId: world.newId('q'),
    unitPrice,
  })
}

export const controls = {
  /** Factories quote prices for the newest demand of 李敏's enterprise (`?count=3`), or for the one with this `id`. */
  quoteDemand: (world, { id, count = '1' }) => {
    const demand = ensureFound(
      tradeRecords(world).demands.find((it) => (id ? it.id === id : it.client.id === 'c-u1001')),
      '没有需求',
    )
    const [technology] = demand.technologies
    // Leaves out factories that `quote` would refuse, because they have already bid or can't see
    // the demand, so that one of them doesn't stop the loop.
    const others = firms(world).filter(
      ({ enterpriseId }) =>
        enterpriseId !== 's-u1001' &&
        !demand.quotes.some((it) => it.enterpriseId === enterpriseId) &&
        (!demand.visibleTo || demand.visibleTo.includes(enterpriseId)),
    )
    for (const [i, { enterpriseId }] of others.slice(0, Number(count)).entries()) {
      // Each further bid is 5% of the asking price higher, starting at 90%. For a unit price of 20
      // and a quantity of 300, the bids are 18, 19 and 20, with totals of 5400, 5700 and 6000.
      const price = Math.round(technology!.unitPrice * (0.9 + i * 0.05) * 100) / 100
      quote(world, demand.id, enterpriseId, price, Math.round(price * technology!.semiFinishedProductsQuantity * 100) / 100)
    }
    return { demand: demand.id, quotes: demand.quotes.length }
  },
} satisfies Controls
