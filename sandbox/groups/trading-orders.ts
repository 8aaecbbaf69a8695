/*
 * Carries an order from the picking appointment through sample inspection, progress feedback,
 * delivery and payment to the invoice and the final score. A typical handler checks the person's
 * role with requireRole, cleans the body with text and texts, gets the order through orderOf for
 * the side that may act, and calls one method of the order. Where a request names a picking slip,
 * delivery or payment instead of an order, the order that holds it is searched first and then
 * still goes through orderOf. Invoice titles are the only state kept here; the controls at the end
 * move the other side forward and set the payment time.
 */
import type { InvoiceTitle, OfferedPickingDay } from '../../src/http/groups/trading'
import { bodyOf, ensureFound, paged, perWorld, refuse, text, texts, type HandlersFor, type Controls } from '../core'
import { timestamp } from '../sample'
import { customerSide, factorySide, requireOwnId, requireOwnSide } from '../trading/firms'
import { paymentTimeout } from '../trading/order'
import { nextStep } from '../trading/other-side'
import { orderOf, tradeRecords } from '../trading/records'
import { requireRole, personsWith, rolesOf } from '../trading/roles'

/**
 * Holds one title for each customer, keyed by the id that requireOwnId returns. applyInvoice
 * overwrites it and getReceiptInfo reads it back.
 */
const invoices = perWorld((): Map<string, InvoiceTitle & { id: string; [more: string]: unknown }> => new Map())

/**
 * The caller names the property with the quantity, since feedback sends feedbackNum and delivery
 * sends deliveryQuantity. Anything but an array gives an empty list, and a missing quantity counts
 * as 0.
 */
const toCounts = (rows: unknown, field: string) =>
  (Array.isArray(rows) ? rows : []).map((row: Record<string, unknown>) => ({
    technologyId: text(row.technologyId),
    count: Number(row[field] || 0),
  }))

export default {
  'GET /v2/digital/mall/other/getRoleByIdentity': (call) => rolesOf(call).map((name) => ({ name })),
  'GET /v2/digital/mall/other/resourcePersonByModelRoleId/{0}/{1}': ({ world, unit, path: [id, role = ''] }) =>
    id === unit.id ? personsWith(world, unit.id, role) : refuse('只能查看本企业的人员'),
  'POST /v2/digital/mall/order/operation/getOrderList': (call) => {
    const { enterpriseId, orderStatus, vagueSearch } = bodyOf(call)
    // The side decides which party of an order must equal enterpriseId, and which view asRow
    // builds.
    const side = requireOwnSide(call, enterpriseId) === customerSide ? 'client' : 'service'
    // A missing or non-numeric status becomes 0, which switches the status filter off.
    const status = Number(orderStatus) || 0
    const word = text(vagueSearch)
    // The search word is matched after asRow, because enterpriseName is a property of the finished
    // row. Sorting compares gmtCreate as text, newest first, and has to happen before paged so
    // that pages follow one order.
    const rows = tradeRecords(call.world)
      .orders.filter((order) => (side === 'client' ? order.details.client.id : order.service?.id) === enterpriseId)
      .filter((order) => !status || order.status === status)
      .map((order) => order.asRow(side))
      .filter(({ id, enterpriseName }) => !word || id.includes(word) || enterpriseName.includes(word))
      .toSorted((a, b) => b.gmtCreate.localeCompare(a.gmtCreate))
    return paged(rows, call.fields)
  },
  'GET /v2/digital/mall/order/operation/getOrderDetail/{0}': (call) => orderOf(call, call.path[0]).asRecord(),
  'POST /v2/digital/mall/outsource/schedule/picking/initiate': (call) => {
    requireRole(call, '生产负责人')
    const { orderId, address, contactsName, contactsPhone, resStartPickingDate, resEndPickingDate, resPickingDate } = bodyOf(call)
    const days = (resPickingDate ?? []) as OfferedPickingDay[]
    // One day with at least one hour is enough; other days in the list may be empty.
    if (!days.some(({ pickingTimeList }) => pickingTimeList.length)) refuse('请设置领料时间')
    // orderOf runs before the argument is built, so a wrong order is refused before a missing
    // address. Both are refused before offerPicking is entered.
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
    // The second path segment is the id of a picking slip, so the order has to be found through
    // its picking.
    const order = ensureFound(
      tradeRecords(call.world).orders.find(({ picking: it }) => it?.id === call.path[1]),
      '领料单不存在',
    )
    // Called for its check alone: the search above looks through the orders of all enterprises.
    orderOf(call, order.id)
    // Hours booked in any order of this customer are listed, whichever factory booked them. This
    // is the same set that the booking request compares with, so an hour listed here would be
    // refused there. Orders without a booking add nothing.
    const customerOrders = tradeRecords(call.world).orders.filter(({ details }) => details.client.id === order.details.client.id)
    return { scheduledDateList: customerOrders.flatMap(({ picking: it }) => it?.pickingDate ?? []), resPickingDate: order.picking!.offered }
  },
  'POST /v2/digital/mall/outsource/schedule/picking/schedule': (call) => {
    requireRole(call, '业务员')
    const { orderId, reservationPickingDate, pickingPeopleName, pickingPeoplePhone } = bodyOf(call)
    const order = orderOf(call, orderId, factorySide)
    const hour = text(reservationPickingDate)
    // A customer can receive one factory per hour, so the hour is compared, as exact text, with
    // the bookings in all of the customer's orders. This must come before bookPicking, which would
    // make the order match itself.
    const isTaken = tradeRecords(call.world).orders.some(
      (it) => it.details.client.id === order.details.client.id && it.picking?.pickingDate === hour,
    )
    if (isTaken) refuse('该时间已被预约，请重新选择')
    order.bookPicking(hour, { name: text(pickingPeopleName) || refuse('请选择领料人'), phone: text(pickingPeoplePhone) })
    return {}
  },
  'POST /v2/digital/mall/outsource/schedule/picking/confirm/{0}/{1}': (call) => {
    requireRole(call, '仓库管理员')
    // A first segment of 1 chooses 1; every other value, also one that is not a number, chooses 2.
    return orderOf(call, call.path[1], customerSide).choosePicking(Number(call.path[0]) === 1 ? 1 : 2)
  },
  'POST /v2/digital/mall/outsource/schedule/picking/confirm': (call) => {
    requireRole(call, '仓库管理员')
    const { orderId, voucher, signPersonId } = bodyOf(call)
    orderOf(call, orderId, customerSide).confirmPicking(call.person, texts(voucher), text(signPersonId))
    return {}
  },
  'POST /v2/digital/mall/outsource/schedule/picking/getPickingOrderVoucher/{0}': (call) => ({
    voucher: [orderOf(call, call.path[0]).pickingSlip],
  }),
  'POST /v2/digital/mall/outsource/schedule/picking/confirmSign/{0}/{1}/{2}': (call) => {
    requireRole(call, '业务员')
    const [id, file = '', signer = ''] = call.path
    // The path holds the id of the picking slip. The order found by it still passes orderOf, which
    // is asked for the factory side.
    const order = ensureFound(
      tradeRecords(call.world).orders.find((it) => it.picking?.id === id),
      '领料单不存在',
    )
    orderOf(call, order.id, factorySide).signPicking(call.person, file, signer)
    return {}
  },
  'POST /v2/digital/mall/outsource/sample/send/message/{0}': (call) => {
    requireRole(call, '业务员')
    orderOf(call, call.path[0], factorySide).askInspection()
    // A whole Response is built so that the answer can carry its own msg; the neighbouring
    // handlers return plain data.
    return Response.json({ code: 0, msg: '已通知对方质检样品', data: {} })
  },
  'POST /v2/digital/mall/outsource/sample/inspection': (call) => {
    requireRole(call, '质检员')
    const { orderId, serviceManner, serviceQuality, deliverySpeed } = bodyOf(call)
    // The condition is negated so that a missing score is refused too: it becomes NaN, and every
    // comparison with NaN is false. 1 and 5 pass, 0 and 6 do not.
    if ([serviceManner, serviceQuality, deliverySpeed].some((score) => !(Number(score) >= 1 && Number(score) <= 5))) refuse('请选择评分')
    orderOf(call, orderId, customerSide).inspect()
    return {}
  },
  'POST /v2/digital/mall/outsource/feedback/add/information': (call) => {
    requireRole(call, '业务员')
    const { orderId, feedbackDate, feedbackNumbers } = bodyOf(call)
    // A blank date is handed on as undefined, so the order method sees it as not given rather than
    // as an empty text.
    orderOf(call, orderId, factorySide).feedback(toCounts(feedbackNumbers, 'feedbackNum'), text(feedbackDate) || undefined)
    return {}
  },
  'POST /v2/digital/mall/outsource/delivery/apply': (call) => {
    requireRole(call, '业务员')
    const { orderId, applyDate, deliveryTechnology, contactsName } = bodyOf(call)
    // The name is only required to be present; it is not handed to deliver.
    if (!text(contactsName)) refuse('请选择交货人')
    orderOf(call, orderId, factorySide).deliver(toCounts(deliveryTechnology, 'deliveryQuantity'), text(applyDate) || undefined)
    return {}
  },
  'POST /v2/digital/mall/outsource/delivery/confirm': (call) => {
    requireRole(call, '生产负责人')
    const { orderId, deliveryId, address, deliveryDate } = bodyOf(call)
    orderOf(call, orderId, customerSide).receive(deliveryId, text(address), text(deliveryDate) || undefined)
    return {}
  },
  'POST /v2/digital/mall/outsource/delivery/score': (call) => {
    requireRole(call, '质检员')
    const { orderId, deliveryId, deliveryQuality } = bodyOf(call)
    // Written as a negation for the same reason as the inspection scores: NaN must be refused.
    if (!(Number(deliveryQuality) >= 1 && Number(deliveryQuality) <= 5)) refuse('请选择质量评分')
    orderOf(call, orderId, customerSide).score(deliveryId)
    return {}
  },
  'POST /v2/digital/mall/order/operation/sendTradeOrder': (call) => {
    requireRole(call, '财务')
    // The ids arrive as one comma-separated text, and empty pieces are dropped: "a,,b" gives a and
    // b.
    const ids = text(call.fields.deliveryIds).split(',').filter(Boolean)
    // The first id alone finds the order, and createTrade then gets the whole list. Without any
    // id, ids[0] is undefined, no delivery matches and the request is refused.
    const order = ensureFound(
      tradeRecords(call.world).orders.find(({ deliveries }) => deliveries.some(({ id }) => id === ids[0])),
      '交货单不存在',
    )
    const { id, created } = orderOf(call, order.id, customerSide).createTrade(ids)
    return { tradeOrderId: id, gmtCreate: created }
  },
  'POST /v2/digital/mall/outsource/earnings/cancelPay/{0}': (call) => {
    requireRole(call, '财务')
    // The path names a payment, so the order is the one whose trades contain it.
    const order = ensureFound(
      tradeRecords(call.world).orders.find(({ trades }) => trades.some(({ id }) => id === call.path[0])),
      '支付单不存在',
    )
    orderOf(call, order.id, customerSide).cancelTrade(call.path[0])
    return {}
  },
  'GET /v2/digital/mall/order/operation/getReceiptInfo/{0}': (call) => {
    const owner = requireOwnId(call, call.path[0], customerSide)
    // A customer that has not applied for an invoice yet gets null.
    return invoices(call.world).get(owner) ?? null
  },
  'POST /v2/digital/mall/order/operation/applyInvoice': (call) => {
    requireRole(call, '工艺员', '生产负责人')
    // Whatever the body holds besides the two named fields stays in title and is stored with it.
    const { orderId, outsourceEnterprise, ...title } = bodyOf(call) as unknown as InvoiceTitle & {
      orderId: string
      outsourceEnterprise: string
    }
    const owner = requireOwnId(call, outsourceEnterprise, customerSide)
    if (!text(title.receiptTitle)) refuse('请输入名称')
    // Comes before the title is stored, so an application that throws leaves the previous title in
    // place.
    orderOf(call, orderId, customerSide).applyInvoice()
    // The stored title also contains the order for which it was entered.
    invoices(call.world).set(owner, {
      ...title,
      id: 'title-1',
      orderId,
      outsourceEnterprise,
      outsourceEnterpriseId: owner,
      systemId: call.unit.uniqueCode,
      gmtCreate: timestamp(),
      gmtModified: timestamp(),
    })
    return {}
  },
  'POST /v2/digital/mall/order/operation/saveOrderScore': (call) => {
    requireRole(call, '工艺员', '生产负责人')
    const { orderId, price } = bodyOf(call)
    orderOf(call, orderId, customerSide).rate(Number(price))
    return {}
  },
} satisfies HandlersFor<'trading'>

/**
 * These act for the test environment rather than for a logged-in person. payWithin ignores the
 * world and changes the shared paymentTimeout object, so it applies to all worlds; 30 minutes
 * become 1,800,000 ms.
 */
export const controls = {
  /** The other side takes its next step in an order (`?id=…`), or in the newest one that waits for it. */
  tradeStep: (world, { id }) => {
    for (const order of tradeRecords(world).orders) {
      // With an id given, other orders yield false here and nextStep is not asked about them.
      const step = (!id || order.id === id) && nextStep(world, order)
      if (!step) continue
      // A step is a pair of a description and the action. The action runs once, and the return
      // ends the loop, so one call moves one order by one step.
      step[1]()
      return { order: order.id, did: step[0] }
    }
    return refuse('现在轮到您这一方')
  },
  /** Sets the time to pay a trade order, in minutes. */
  payWithin: (_, { minutes = '30' }) => void (paymentTimeout.ms = Number(minutes) * 60_000),
} satisfies Controls
