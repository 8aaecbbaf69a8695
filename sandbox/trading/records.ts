/*
 * Holds the orders and demands of a world and the lookups around them. tradeRecords fills both
 * lists: partyOf supplies the two sides, workOf the technologies of a plan, and advanceOrder calls
 * the methods of the order one after another until the wanted status is reached. Later, orderOf
 * gives callers access to the orders of their own enterprise, while beginPlans and currentPlans
 * carry the progress of orders over to the plans.
 */
import type { DemandQuote, TechnologyRow } from '../../src/http/groups/trading'
import { ensureFound, perWorld, refuse, text, type Call, type World } from '../core'
import { people } from '../people'
import { picture } from '../pictures'
import { day, pick } from '../sample'
import { customerSide, factorySide, findFirm, firms, tradeIdOf } from './firms'
import { TradeOrder, type NewTradeOrder, type Party } from './order'
import { asTechnologyRow, plans, planStatus, samplePlans, type Plan } from './plans'

/** A demand for which factories quote prices, until the customer selects one of them. */
export interface Demand extends Omit<NewTradeOrder, 'service'> {
  created: string
  /** Ids of the factories that see it; all if missing. */
  visibleTo?: string[]
  /**
   * The unit price is kept beside the quoted total, which is that price times the quantity.
   */
  quotes: (DemandQuote & { unitPrice: number })[]
}

const customers = ['宁波东海精工机械有限公司', '昆山恒泰模具有限公司', '芜湖江淮汽车零部件有限公司', '常州华东电机有限公司']

/** The customer (`c-…`) or factory (`s-…`) with this id. */
export function partyOf(world: World, id: string): Party {
  // Looked up first because a unit takes its address from the firm, if there is one. A unit takes
  // precedence over a firm with the same id.
  const firm = findFirm(world, id)
  const unit = people(world).units.find((it) => [customerSide, factorySide].some((side) => tradeIdOf(it, side) === id))
  if (unit)
    return {
      id,
      name: unit.name,
      address: firm?.enterpriseAddress ?? '苏州市工业园区星湖街 328 号',
      phone: '051262880000',
      logo: unit.logo,
    }
  if (firm) {
    const { enterpriseName: name, enterpriseAddress: address, contactsPhone: phone } = firm
    return { id, name, address, phone, logo: picture('logo', 'factory', name) }
  }
  // The sample customers have ids made of c-x and their index in the list, so c-x2 is the third.
  // An id such as s-abc gives NaN and therefore no name.
  const name = ensureFound(customers[Number(id.replace('c-x', ''))], '企业不存在')
  // The first two characters of these names are a city, which the address reuses.
  return { id, name, address: `${name.slice(0, 2)}市开发区新港路 56 号`, phone: '057486001234', logo: picture('logo', 'buildings', name) }
}

/**
 * The counter starts at 0, so the first number ends in 0001. It runs on across days instead of
 * starting again.
 */
const serial = perWorld(() => ({ last: 0 }))
/** Numbers are never reused, even if an order was withdrawn. */
export const nextNumber = (world: World): string => `WW${day().replaceAll('-', '')}${String(++serial(world).last).padStart(4, '0')}`
/** The order numbers reserved for the wizard, by enterprise. */
export const reservedNumbers = perWorld(() => new Map<string, string>())

export const tradeRecords = perWorld((world) => {
  const orders: TradeOrder[] = []
  const demands: Demand[] = []
  const ownParties = { client: partyOf(world, 'c-u1001'), service: partyOf(world, 's-u1001') }
  // New copies rather than the plans of the world, so a status changed earlier has no influence on
  // the samples.
  const availablePlans = samplePlans()
  const persons = people(world).persons
  const signer = persons.find(({ name }) => name === '李敏')!

  // The suffix keeps rows apart when several orders use the same plan: tech3 becomes tech3-1 for
  // index 1. Such an id also equals none of the plans' own ids, which currentPlans compares.
  const workOf = (i: number): { technologies: TechnologyRow[]; technologyCriterion: string[]; planIds: string[] } => {
    const plan = pick(availablePlans, i)
    const technologies = plan.technologyVoS.map(asTechnologyRow).map((row) => ({ ...row, id: `${row.id}-${i}` }))
    return { technologies, technologyCriterion: plan.technologyCriterion, planIds: [plan.id] }
  }

  /** Takes a sample order through its steps up to the status `to`. */
  function advanceOrder(order: TradeOrder, to: number, i: number, daysAgo: number): void {
    // Caps the date at yesterday, so a sample step never lies in the future. For an order from 2
    // days ago, 8 days later would be day 6 and becomes day -1; for one from 20 days ago, 3 days
    // later is day -17.
    const timeAfter = (days: number, hour = 9) => `${day(Math.min(-1, -daysAgo + days))} ${String(hour).padStart(2, '0')}:20:00`
    const rows = (fraction: number) =>
      order.asTechnologies().map((it) => ({ technologyId: it.technologyId, count: Math.floor(it.semiFinishedProductsQuantity * fraction) }))
    const factory = order.details.service ?? ownParties.service
    if (to === 7) return order.cancel(timeAfter(1))
    if (to < 2) return
    order.accept(factory, timeAfter(0, 15))
    // Orders meant to stay at status 2 must have type 2, because the returns for that status are
    // all in this branch; with type 1 they would run on to the end. The remainder of i by 4
    // spreads them over four stages: nothing offered, days offered, time booked, way chosen.
    if (order.details.type === 2) {
      if (to === 2 && i % 4 === 0) return
      const days = [1, 2, 3].map((n) => ({
        resPickingDate: day(n),
        pickingTimeList: [
          { resStartPickingTime: '08:00', resEndPickingTime: '12:00' },
          { resStartPickingTime: '13:00', resEndPickingTime: '17:00' },
        ],
      }))
      order.offerPicking({
        address: order.details.client.address,
        contactsName: '王强',
        contactsPhone: '13800000002',
        from: day(1),
        to: day(3),
        days,
      })
      if (to === 2 && i % 4 === 1) return
      // Picks one of the three days offered above, at 10:00 or 11:00, which lies within the
      // morning slot.
      order.bookPicking(`${day(1 + (i % 3))} 1${i % 2}:00`, { name: '蒋文博', phone: '13912345018' })
      if (to === 2 && i % 4 === 2) return
      order.choosePicking(to === 2 ? 1 : 2)
      if (to === 2) return
      order.confirmPicking(signer, [picture('photo', 'clipboard-text', '已签领料单')], signer.identityId)
    }
    // Orders for status 3 also stop at different points: before the inspection, after asking for
    // it, or with the first 40 % delivered but not received.
    if (to === 3 && i % 3 === 0) return
    order.askInspection()
    if (to === 3 && i % 3 === 1) return
    order.inspect()
    // Work is reported before it is delivered: of 2000 pieces, 800 are performed here and then
    // sent as the first delivery.
    order.feedback(rows(0.4), timeAfter(3))
    const first = order.deliver(rows(0.4), timeAfter(4))
    if (to === 3) return
    order.receive(first.id, order.details.client.address, timeAfter(5))
    // Reports the actual remainder, 1200 of 2000, rather than another fraction, so rounding down
    // above can't leave pieces over.
    order.feedback(
      order
        .asTechnologies()
        .map((it) => ({ technologyId: it.technologyId, count: it.semiFinishedProductsQuantity - it.feedbackQuantityPerformed })),
      timeAfter(6),
    )
    if (to === 4 && i % 2) return
    order.score(first.id)
    // Rows are matched by position, so the first delivery must keep the row order of
    // asTechnologies.
    const remainingRows = order
      .asTechnologies()
      .map((it, j) => ({ technologyId: it.technologyId, count: it.semiFinishedProductsQuantity - first.rows[j]!.deliveryQuantity }))
    const second = order.deliver(remainingRows, timeAfter(7))
    if (to === 4) return
    order.receive(second.id, order.details.client.address, timeAfter(8))
    order.score(second.id)
    if (to === 5) return
    // Payment has no method on the order here; the statuses are set directly, as in the payment
    // step of nextStep. Deliveries and order must change together.
    for (const delivery of order.deliveries) delivery.status = 4
    order.status = 6
    if (i % 3 === 0) order.rate(5)
    if (i % 3 === 1) order.applyInvoice()
  }

  const sampleStatuses = [1, 3, 2, 4, 5, 3, 6, 2, 3, 1, 4, 2, 5, 6, 7, 3, 2, 6]
  for (const [side, count] of [
    ['client', 48],
    ['service', 26],
  ] as const)
    for (let i = 0; i < count; i++) {
      const to = pick(sampleStatuses, i)
      const daysAgo = 2 + i * 2
      const factories = firms(world)
      const isByCode = side === 'client' && to === 1 && i % 2 === 1
      // Both sides run through the same dates and indexes, so the digit 1 or 2 after the date
      // keeps their ids distinct. Customer orders left at status 1 with an odd index get no
      // factory.
      const order = new TradeOrder(world, {
        id: `WW${day(-daysAgo).replaceAll('-', '')}${side === 'client' ? '1' : '2'}${String(i).padStart(3, '0')}`,
        created: `${day(-daysAgo)} ${String(8 + (i % 9)).padStart(2, '0')}:1${i % 6}:00`,
        client: side === 'client' ? ownParties.client : partyOf(world, `c-x${i % customers.length}`),
        service: isByCode
          ? undefined
          : side === 'client'
            ? i === 1
              ? ownParties.service
              : partyOf(world, pick(factories, i * 5 + 2).enterpriseId)
            : ownParties.service,
        type: to === 2 || i % 3 === 0 ? 2 : 1,
        payType: i % 2 ? 2 : 1,
        settlePeriod: i % 2 ? undefined : pick([30, 60, 15], i),
        ...workOf(i + (side === 'client' ? 0 : 5)),
      })
      advanceOrder(order, to, i, daysAgo)
      orders.push(order)
    }

  for (let i = 0; i < 9; i++) {
    const isOwn = i < 5
    // The own demands, the first five, have 3, 0, 4, 1 and 2 quotes; the others fall back to none.
    const quotes = Array.from({ length: [3, 0, 4, 1, 2][i] ?? 0 }, (_, j) => {
      const firm = pick(firms(world), i * 7 + j * 3 + 1)
      const { technologies } = workOf(i + 2)
      const [{ semiFinishedProductsQuantity: count, unitPrice }] = technologies as [TechnologyRow]
      // Quotes start at 92 % of the planned price and rise by 6 points each. A price of 54.25
      // becomes 49.91 in the first one, which makes 39928 for 800 pieces.
      const price = Math.round(unitPrice * (0.92 + j * 0.06) * 100) / 100
      const { enterpriseId, enterpriseName } = firm
      return {
        enterpriseId,
        enterpriseName,
        enterpriseLogo: picture('logo', 'factory', enterpriseName),
        quoted: Math.round(price * count * 100) / 100,
        quotedId: `q${i}-${j}`,
        unitPrice: price,
      }
    })
    // Must use the same index as the quotes above. They price the first technology, so the demand
    // keeps just that one.
    const { technologies, ...work } = workOf(i + 2)
    demands.push({
      id: `XQ${day(-1 - i).replaceAll('-', '')}${String(i + 1).padStart(3, '0')}`,
      created: `${day(-1 - i)} 10:0${i}:00`,
      client: isOwn ? ownParties.client : partyOf(world, `c-x${i % customers.length}`),
      type: i % 2 ? 1 : 2,
      payType: i % 3 ? 1 : 2,
      settlePeriod: i % 3 ? 30 : undefined,
      visibleTo: i % 4 === 1 ? [ownParties.service.id] : undefined,
      quotes,
      technologies: technologies.slice(0, 1),
      ...work,
    })
  }
  return { orders, demands }
})

/** A plan is in progress from its first order or demand on, and completed once all its work has been delivered. */
export function beginPlans(world: World, ids: string[]): void {
  for (const plan of plans(world)) if (ids.includes(plan.id)) plan.status = planStatus(1)
}
export function currentPlans(world: World): Plan[] {
  // Recomputed on each call, and the result is written into the plans themselves. A plan counts as
  // completed when all its technologies occur in orders of status 5 or 6, even if these are
  // different orders.
  const delivered = tradeRecords(world).orders.filter(({ status }) => status === 5 || status === 6)
  const finishedTechnologies = new Set(delivered.flatMap(({ details }) => details.technologies.map(({ id }) => id)))
  for (const plan of plans(world)) if (plan.technologyVoS.every(({ id }) => finishedTechnologies.has(id))) plan.status = planStatus(2)
  return plans(world)
}

/** An order of the caller's enterprise, which must be on the given `side`. */
export function orderOf(call: Call, id: unknown, side?: string): TradeOrder {
  const order = ensureFound(
    tradeRecords(call.world).orders.find((it) => it.id === text(id)),
    '订单不存在',
  )
  // The ids of one enterprise differ only in the prefix for its side, so u1001 matches both
  // c-u1001 and s-u1001. If it is customer and factory at once, both ids remain.
  const ownParties = [order.details.client.id, order.service?.id].filter((it) => it?.endsWith(`-${call.unit.id}`))
  if (!ownParties.length) refuse('没有权限查看该订单')
  // Any side other than the customer's means the factory. If the order has no factory yet, the
  // required id is undefined, which the filter above has removed from the list, so the call is
  // refused.
  const requiredParty = side === customerSide ? order.details.client.id : side && order.service?.id
  if (side && !ownParties.includes(requiredParty || undefined)) refuse('当前身份不能进行此操作')
  return order
}
