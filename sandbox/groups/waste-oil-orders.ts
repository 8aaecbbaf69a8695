/*
 * Answers the order requests of both sides, the recycler who collects oil from a drum and the
 * producer who owns it. An order taken from a drum needs openDevice first; createOrder then checks
 * the open cover, stores the order, closes the cover, writes the remaining weight to the drum and
 * books the order out. Payment and the invoice follow, and uploadInvoice accepts only an order
 * whose status is PAID. The handlers share the lists in the world, and the controls change those
 * same orders from outside a call.
 */
import { findFile } from '../files'
import { bodyOf, ensureFound, refuse, text, texts, type HandlersFor, type Call, type Controls } from '../core'
import { picture } from '../pictures'
import { day, timestamp } from '../sample'
import { closeCover, codes, drumOf, openCover, openCovers, weigh } from '../waste-oil/devices'
import { matchesTimeFilters, isInRegion, page } from '../waste-oil/lists'
import { bookOut, invoice, createOrderPayment, orders, markPaid, priceOf, statusOf, type OilOrder } from '../waste-oil/orders'
import { isRecycler, requireRole, staffRoles } from '../waste-oil/roles'

/**
 * The recycler gets every order, a producer just its own. The filter makes a new array of the same
 * order objects, so a change made through orderOf reaches the stored order.
 */
const ownOrders = (call: Call): OilOrder[] => orders(call.world).filter(({ producer }) => isRecycler(call) || producer === call.unit.id)
/** Each side has its own names for the status of an order. */
const withStatusForCaller = (call: Call, order: OilOrder): OilOrder => ({
  ...order,
  status: statusOf(order.status.key, isRecycler(call) ? 'recycler' : 'producer'),
})
/**
 * An order of another producer gives the same refusal as an id that does not exist.
 */
const orderOf = (call: Call, id: unknown) =>
  ensureFound(
    ownOrders(call).find((order) => order.id === text(id)),
    '订单不存在',
  )

export default {
  'POST /v2/digital/mall/wasteoil/device/openDevice/{0}': (call) => {
    requireRole(call, 'recycler', ...staffRoles)
    openCover(call.world, call.unit.id, call.path[0])
    return {}
  },
  'GET /v2/digital/mall/wasteoil/order/getOpenTempData': ({ world, unit }) => openCovers(world).get(unit.id) ?? null,
  'POST /v2/digital/mall/wasteoil/order/removeOpenTempData/{0}': (call) => {
    // With no open cover the left side is undefined, so a second removal is refused too.
    if (openCovers(call.world).get(call.unit.id)?.id !== call.path[0]) refuse('开盖订单已处理')
    closeCover(call.world, call.unit.id)
    return {}
  },
  'GET /v2/digital/mall/wasteoil/device/getDeviceWeight/{0}': ({ world, path: [id] }) => weigh(world, id),
  'POST /v2/digital/mall/wasteoil/order/createOrder': (call) => {
    requireRole(call, 'recycler', ...staffRoles)
    const { world, unit } = call
    const body = bodyOf(call)
    const open = openCovers(world).get(unit.id)
    // A code addressed as `hand-` plus its id has no drum to open, so it skips the cover check and
    // the 10% check below.
    const waitingCode = codes(world).find(({ id }) => `hand-${id}` === text(body.deviceId))
    // Device and opening time must both match, so a form left over from an earlier opening of the
    // same drum is refused.
    const isOpen = open?.deviceId === text(body.deviceId) && open.gmtCreate === text(body.openCoverTime)
    if (!waitingCode && !isOpen) refuse('开盖订单已处理')
    const [weight, record, unitPrice] = [Number(body.weight) || 0, Number(body.recordWeight) || 0, Number(body.unitPrice)]
    // Written as a negation so that NaN, from a missing or unreadable price, is refused as well.
    if (!(unitPrice > 0)) refuse('请输入回收单价')
    if (!(record || weight) || (record || weight) < 0) refuse('重量不能为零')
    // For a weight of 50 the limit is 5.001, so a record of 55 passes and 55.1 is refused. The
    // 0.001 keeps rounding noise from refusing a value right at 10%.
    if (!waitingCode && record && Math.abs(record - weight) > weight * 0.1 + 0.001) refuse('数值不可超过[获取重量]10%的误差值')
    const drum = waitingCode ? undefined : drumOf(world, open!.deviceId)
    const { owner, place } = (waitingCode ?? drum)!
    const id = `FY${day().replaceAll('-', '')}${String(orders(world).length + 1).padStart(4, '0')}`
    // Must be read before the unshift, and the list must not be empty. Fields not named below are
    // inherited from this order, which is why the invoice fields are cleared one by one.
    const sample = orders(world)[0]!
    // What stays in the drum, to two decimals: 120.5 at opening less 100.25 collected leaves
    // 20.25. It is undefined for a waiting code.
    const closeCoverWeight = drum && Math.round((open!.weight - weight) * 100) / 100
    orders(world).unshift({
      ...sample,
      id,
      status: statusOf('UN_PAID'),
      producer: owner!.id,
      region: drum?.region ?? sample.region,
      produceEnterpriseName: owner!.name,
      produceEnterpriseLogo: owner!.logo,
      weight: weight || record,
      recordWeight: record || null,
      totalPrice: priceOf(unitPrice, record || weight),
      gmtCreate: timestamp(),
      deviceCode: drum?.code ?? '',
      oilAddress: place ?? '',
      openCoverWeight: drum && open!.weight,
      closeCoverWeight,
      signature: text(body.signature),
      mark: text(body.mark),
      payDate: '',
      canOnlinePay: true,
      tradeOrderId: world.newId('oil'),
      invoiceImg: undefined,
      invoiceAttachment: undefined,
      invoiceMark: undefined,
      invoicePerson: undefined,
      invoiceDate: undefined,
    })
    if (drum) {
      closeCover(world, unit.id)
      drum.weight = closeCoverWeight!
    }
    // Index 0 is the new order only because the unshift has already run.
    bookOut(world, orders(world)[0]!)
    return {}
  },

  'GET /v2/digital/mall/wasteoil/order/getOrderList': (call) => {
    const { status, vagueSearch = '', oilAddress = '' } = call.fields
    const rows = ownOrders(call).filter(
      (order) =>
        isInRegion(order, oilAddress) &&
        (!status || order.status.key === status) &&
        `${order.id} ${order.produceEnterpriseName} ${order.recoveryEnterpriseName} ${order.deviceCode}`.includes(vagueSearch) &&
        matchesTimeFilters(order.gmtCreate, call.fields),
    )
    return page(
      rows.map((order) => withStatusForCaller(call, order)),
      call.fields,
    )
  },
  'GET /v2/digital/mall/wasteoil/order/getOrderIncome': (call) => {
    const { status } = call.fields
    const all = ownOrders(call).filter(
      (order) => matchesTimeFilters(order.gmtCreate, call.fields) && isInRegion(order, call.fields.oilAddress),
    )
    const shown = all.filter((order) => !status || order.status.key === status)
    const unpaid = shown.filter((order) => order.status.key === 'UN_PAID')
    const sum = (rows: OilOrder[], of: (order: OilOrder) => number) =>
      Math.round(rows.reduce((total, order) => total + of(order), 0) * 100) / 100
    const weight = ({ recordWeight, weight: own }: OilOrder) => recordWeight || own
    // Counts over `all`, so choosing a status changes the sums but not the three counts per
    // status.
    const count = (key: string) => all.filter((order) => order.status.key === key).length
    return {
      income: sum(shown, (order) => order.totalPrice),
      unPaidIncome: sum(unpaid, (order) => order.totalPrice),
      recycle: sum(shown, weight),
      unPaidRecycle: sum(unpaid, weight),
      transfersNum: shown.length,
      unPaidTransfersNum: unpaid.length,
      unPaidNum: count('UN_PAID'),
      paidNum: count('PAID'),
      finishedNum: count('FINISHED'),
    }
  },
  'GET /v2/digital/mall/wasteoil/order/getOrderDetail/{0}': (call) => {
    const order = orderOf(call, call.path[0])
    if (order.canOnlinePay) createOrderPayment(call.world, order)
    return withStatusForCaller(call, order)
  },
  'POST /v2/digital/mall/wasteoil/order/orderPay/{0}': (call) => {
    requireRole(call, 'recycler', ...staffRoles)
    const order = orderOf(call, call.path[0])
    markPaid(order)
    if (order.canOnlinePay) createOrderPayment(call.world, order)
    return {}
  },
  'POST /v2/digital/mall/wasteoil/order/uploadInvoice': (call) => {
    requireRole(call, 'producer', ...staffRoles)
    const { orderId, attachment, invoiceImgList, mark } = bodyOf(call)
    const order = orderOf(call, orderId)
    // An invoice is taken once: after PAID, and no more after FINISHED.
    if (order.status.key !== 'PAID') refuse(order.status.key === 'FINISHED' ? '发票已上传' : '订单尚未支付')
    const file = findFile(call.world, text(attachment))
    const pictures = texts(invoiceImgList)
    if (!file && !pictures.length) refuse('请上传发票')
    invoice(order, pictures, file, text(mark), call.person.name)
    return {}
  },
  'GET /v2/digital/mall/wasteoil/order/getSevenDayAverageUnitPrice': (call) => {
    const recent = ownOrders(call).filter(({ gmtCreate }) => gmtCreate >= day(-7))
    const kilos = recent.reduce((sum, { recordWeight, weight }) => sum + (recordWeight || weight), 0)
    const yuan = recent.reduce((sum, { totalPrice }) => sum + totalPrice, 0)
    // Price per thousand kilos, to two decimals: 330 yuan for 100 kilos gives 3300. Without recent
    // orders it is 0 instead of a division by zero.
    return kilos ? Math.round((yuan / kilos) * 100_000) / 100 : 0
  },
  'GET /v2/digital/mall/wasteoil/order/getNinetyDayOrderStatistics': () =>
    Object.fromEntries(
      Array.from({ length: 90 }, (_, i) => {
        const price = Math.round((3300 + Math.sin(i / 9) * 180 + (i % 5) * 12) * 100) / 100
        // The keys run from 90 days ago to yesterday, with the year cut off. For i = 0 the average
        // is 3300, the minimum 3140 and the maximum 3440.
        return [day(i - 90).slice(5), { averageUnitPrice: price, minimumUnitPrice: price - 160, maximumUnitPrice: price + 140 }]
      }),
    ),
} satisfies HandlersFor<'wasteOil'>

export const controls = {
  /** The producer uploads the invoice of an order that is paid. */
  oilInvoice: (world, { id }) => {
    // A given id is taken whatever its status; without one, the first PAID order in the list is
    // used.
    const order = ensureFound(
      orders(world).find((it) => (id ? it.id === id : it.status.key === 'PAID')),
      '没有待开票的订单',
    )
    invoice(order, [picture('photo', 'receipt', '发票')], undefined, '')
    return order.id
  },
  /** The platform corrects the total of an unpaid order. */
  oilSum: (world, { id, sum }) => {
    const order = ensureFound(
      orders(world).find((it) => it.id === id),
      '订单不存在',
    )
    order.totalPrice = Number(sum)
    return order.id
  },
} satisfies Controls
