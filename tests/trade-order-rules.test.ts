/*
 * Checks the rules behind the trading pages without a browser: which buttons an order offers, how
 * its steps and rows are named, and how quantities, prices and hours are computed. The tests pass
 * small partial records, cast to the full types, straight to the functions and compare the plain
 * results. Where the current time matters, they either set the clock or pass the time as an
 * argument. The price test takes its record from an order of the sandbox instead of writing it by
 * hand.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { cardsOf, deliveredOf, hourFrom, stepsOf, timeToPay } from '@/components/trading/order'
import { nameRows } from '@/components/trading/row-names'
import type { TechnologyRow, TradingDelivery, TradingOrder } from '@/http/groups/trading'
import { buttonsFor } from '@/pages/trading/order/detail/buttons'
import { daysBetween, toBookingGrid, isUnset } from '@/pages/trading/picking/hours'
import { sumColumn } from '@/utils/decimal'
import { worldOf } from '../sandbox/core'
import { TradeOrder, type NewTradeOrder } from '../sandbox/trading/order'
import { partyOf } from '../sandbox/trading/records'

/**
 * The default for cases that name no roles. An empty list of buttons then comes from the state of
 * the order and not from a missing role.
 */
const allRoles = ['工艺员', '生产负责人', '仓库管理员', '业务员', '质检员', '财务']
const technology = (ordered: number, done: number) => ({
  technologyId: 't',
  technologyName: '车削',
  semiFinishedProductsQuantity: ordered,
  feedbackQuantityPerformed: done,
})
/**
 * The fields in more replace whole defaults and are not merged into them: a new deliveryStatus or
 * deliveryDetail drops the old object. Without arguments, 6 pieces of technology t are on their
 * way.
 */
const delivery = (more: object = {}) =>
  ({
    deliveryId: 'd',
    deliveryStatus: { key: 1 },
    deliveryDetail: [{ technologyId: 't', deliveryQuantity: 6 }],
    ...more,
  }) as TradingDelivery
/**
 * The status is 2 unless more brings its own, as the cases with status 1 do.
 */
const picking = (more: object) => ({ pickingOrderInfoVO: { status: 2, ...more } })

/**
 * One row of the table below. Without status, the order gets orderStatus null; without factory,
 * the customer is looking. The buttons are compared in their order, so a changed sequence fails
 * too.
 */
interface Case {
  status?: string
  factory?: boolean
  order?: object
  roles?: string[]
  payIds?: string[]
  buttons: string[]
}

// In the transit case, 6 pieces are ordered and the default delivery holds 6, so 6 - 6 = 0 are
// left to deliver and 交货 is missing. Only 4 of the 6 are reported as done, so 加工反馈 remains. With
// 10 ordered and no delivery, both buttons appear.
test.each<[string, Case]>([
  ['the customer can cancel an order without a status, or show the QR code of the order', { buttons: ['取消派单', '查看二维码'] }],
  ['an order assigned to a factory has no QR code', { status: '待接单', order: { serviceEnterpriseId: 's' }, buttons: ['取消派单'] }],
  ['the factory has no buttons for an order that is not accepted yet', { status: '待接单', factory: true, buttons: [] }],
  ['finance staff and inspectors cannot cancel an order', { status: '待接单', roles: ['财务', '质检员'], buttons: [] }],
  ['the customer can offer days for the picking', { status: '待领料', buttons: ['发起领料'] }],
  [
    'the customer has no buttons until the factory has booked an hour for the picking',
    { status: '待领料', order: picking({ status: 1 }), buttons: [] },
  ],
  [
    'the factory can book an hour after the customer has offered days for the picking',
    { status: '待领料', factory: true, order: picking({ status: 1 }), buttons: ['预约领料'] },
  ],
  [
    'the factory has no buttons until the customer has selected a picking method',
    { status: '待领料', factory: true, order: picking({}), buttons: [] },
  ],
  [
    'the factory can confirm the picking if the customer has selected the online method',
    { status: '待领料', factory: true, order: picking({ confirmType: { key: 1 } }), buttons: ['确认领料'] },
  ],
  [
    'the factory cannot confirm a picking twice',
    { status: '待领料', factory: true, order: picking({ confirmType: { key: 1 }, serviceId: 'p' }), buttons: [] },
  ],
  [
    'before a sample is inspected, the factory can only request the inspection',
    { status: '加工中', factory: true, order: { inspectionStatus: 1 }, buttons: ['发起样品质检'] },
  ],
  [
    'the customer can inspect a sample after the factory has requested the inspection',
    { status: '待收货', order: { inspectionStatus: 2 }, buttons: ['样品质检'] },
  ],
  [
    'after the inspection of the sample, the factory can report work and deliver',
    { status: '加工中', factory: true, order: { inspectionStatus: 3, technologyList: [technology(10, 4)] }, buttons: ['加工反馈', '交货'] },
  ],
  [
    'the factory cannot deliver quantities that are already in transit',
    {
      status: '加工中',
      factory: true,
      order: { inspectionStatus: 3, technologyList: [technology(6, 4)], processInfoVOList: [delivery()] },
      buttons: ['加工反馈'],
    },
  ],
  [
    'the factory cannot report work while the customer has not confirmed a delivery',
    { status: '待收货', factory: true, order: { inspectionStatus: 3, technologyList: [technology(10, 4)] }, buttons: ['交货'] },
  ],
  ['an order without technologies has no buttons', { status: '加工中', factory: true, order: { inspectionStatus: 3 }, buttons: [] }],
  ['several selected deliveries can be paid together', { status: '待支付', payIds: ['a', 'b'], buttons: ['支付'] }],
  ['a completed order can be rated and invoiced', { status: '交易成功', order: { canApplyInvoice: true }, buttons: ['评价', '申请开票'] }],
  ['an order that was rated cannot be rated again', { status: '交易成功', order: { grade: 4 }, buttons: [] }],
])('%s', (_, { status, factory = false, order, roles = allRoles, payIds, buttons }) => {
  // The fields of the case are spread last, so they can add to the record or replace the status.
  const record = { orderStatus: status ? { name: status } : null, ...order } as TradingOrder
  const userRoles = roles.map((name) => ({ name }))
  expect(buttonsFor(record, factory, userRoles, payIds).map(({ text }) => text)).toEqual(buttons)
})

// The two instants are one minute apart, on either side of midnight. The last offered day counts
// to its end, and only then can the customer offer new days. The offset in the texts makes the
// instants the same on any machine.
test.each([
  ['2026-05-06T23:59:00+08:00', []],
  ['2026-05-07T00:00:00+08:00', ['发起领料']],
])('at %s, an unbooked order whose last offered day is 2026-05-06 has the buttons %j', (now, buttons) => {
  // Registered before the clock is changed, so the real time returns even if the expectation
  // fails. Otherwise later tests in this file would run with the wrong date.
  onTestFinished(() => void vi.useRealTimers())
  vi.setSystemTime(new Date(now))
  const order = { orderStatus: { name: '待领料' }, ...picking({ status: 1, endPickingDate: '2026-05-06' }) } as TradingOrder
  expect(buttonsFor(order, false, [{ name: '生产负责人' }]).map(({ text }) => text)).toEqual(buttons)
})

test('the confirmation of a picking depends on the method that the customer has selected', () => {
  // The optional access gives undefined if there is no button, so the comparison below fails with
  // a readable difference instead of an exception.
  const methodFor = (more: object) =>
    buttonsFor({ orderStatus: { name: '待领料' }, ...picking(more) } as TradingOrder, false, [{ name: '仓库管理员' }])[0]?.method
  // Without a method, the customer has to choose one. Method 1 leads to the confirmation until
  // clientId is set, and then back to the choice. Method 2 leads to the confirmation.
  expect([{}, { confirmType: { key: 1 } }, { confirmType: { key: 1 }, clientId: 'p' }, { confirmType: { key: 2 } }].map(methodFor)).toEqual(
    ['choosePicking', 'confirmPicking', 'choosePicking', 'confirmPicking'],
  )
})

test('stepsOf names the steps of an order differently for the customer and the factory', () => {
  const own = { key: 2, name: '包工' } as const
  // For 包工 the factory sees a picking step and 待收款. The customer of a 包工包料 order below has no
  // picking step, and sees 加工中 and 待支付 where the factory has 生产中 and 待收款. A cancelled order keeps
  // just two steps.
  expect(stepsOf('待收款', own, true)).toEqual(['待接单', '待领料', '生产中', '待收货', '待收款', '交易成功'])
  expect(stepsOf('加工中', { key: 1, name: '包工包料' }, false)).toEqual(['待接单', '加工中', '待收货', '待支付', '交易成功'])
  expect(stepsOf('交易取消', own, false)).toEqual(['待接单', '交易取消'])
})

test('deliveredOf adds up quantities, even if the server returns them as texts', () => {
  // One quantity is a text and one a number. Joined as texts they would end in 300300, so 600
  // proves that they are converted first. The delivery without details must add nothing instead of
  // failing.
  const sent = ['300', 300].map((deliveryQuantity) => delivery({ deliveryDetail: [{ technologyId: 't', deliveryQuantity }] }))
  expect(deliveredOf([...sent, delivery({ deliveryDetail: null })], 't')).toBe(600)
})

test.each([
  ['different names stay unchanged', ['车削 10', '淬火 10'], ['车削', '淬火']],
  ['equal names are distinguished by the ordered quantity', ['淬火 100', '车削 100', '淬火 7'], ['淬火（100件）', '车削', '淬火（7件）']],
  [
    'equal names with equal quantities are distinguished by the position',
    ['淬火 7', '淬火 100', '淬火 7'],
    ['淬火（7件，第1项）', '淬火（100件）', '淬火（7件，第3项）'],
  ],
])('nameRows names the rows of an order: %s', (_, ordered, expected) => {
  // Each text holds a name and the ordered quantity: 淬火 7 at index 2 becomes technology t2 with
  // count 7.
  const rows = ordered.map((it, i) => ({ technologyId: `t${i}`, technologyName: it.split(' ')[0]!, count: Number(it.split(' ')[1]) }))
  // The same rows appear in three shapes. The delivery lists them in reverse, so a position such
  // as 第3项 has to come from the list of technologies, by id. The feedback has no ordered quantity,
  // just two parts of it: 7 is given as 3 processed and 4 unprocessed.
  const order = nameRows({
    technologyList: rows.map(({ count, ...row }) => ({ ...row, semiFinishedProductsQuantity: count })),
    processInfoVOList: [{ deliveryDetail: rows.toReversed() }],
    feedBackVo: { technologyList: rows.map(({ count, ...row }) => ({ ...row, processedQuantity: 3, unProcessQuantity: count - 3 })) },
  } as unknown as TradingOrder)
  // Reversing the rows of the delivery again lines them up with the other two tables, so one
  // expected list fits all three.
  const tables = [order.technologyList!, order.processInfoVOList![0]!.deliveryDetail.toReversed(), order.feedBackVo!.technologyList]
  expect(tables.map((table) => table.map(({ shownName }) => shownName))).toEqual([expected, expected, expected])
  // The distinguishing text belongs in shownName alone; technologyName must keep its value.
  expect(order.technologyList!.map(({ technologyName }) => technologyName)).toEqual(rows.map(({ technologyName }) => technologyName))
})

test('the prices of all deliveries add up exactly to the price of the order', ({ task }) => {
  // The id of the task gives this test a world under its own key.
  const world = worldOf(task.id)
  const [client, service] = [partyOf(world, 'c-u1001'), partyOf(world, 's-u1001')]
  const work = {
    id: 't',
    technologyName: { key: 't', value: '车削' },
    semiFinishedProductsQuantity: 900,
    totalPrice: 1000,
  } as TechnologyRow
  const newOrder = {
    id: 'WW1',
    client,
    service,
    type: 1,
    payType: 1,
    technologies: [work],
    technologyCriterion: [],
    planIds: [],
  } satisfies NewTradeOrder
  const order = new TradeOrder(world, newOrder)
  // The sample has to be requested and inspected before the deliveries, in the same sequence that
  // the buttons above allow.
  order.accept(service)
  order.askInspection()
  order.inspect()
  // Each delivery is a third of the 900 pieces, and 1000 / 3 is 333.33 after rounding. Three such
  // prices make 999.99, so the missing cent has to go into one of them.
  for (let i = 0; i < 3; i++) order.deliver([{ technologyId: 't', count: 300 }])
  const prices = order.asRecord().processInfoVOList!.map(({ deliveryMoney }) => deliveryMoney)
  expect(sumColumn(prices, 2)).toBe('1000.00')
})

test('cardsOf groups the unpaid deliveries of one trade order, but only for the customer', () => {
  // Two deliveries, a and c, have status 3 and share a trade. Delivery d belongs to the same trade
  // but has status 4, and b has no trade, so both stay single.
  const unpaid = { deliveryStatus: { key: 3 }, tradeId: 'tr' }
  const list = [
    delivery({ deliveryId: 'a', ...unpaid }),
    delivery({ deliveryId: 'b' }),
    delivery({ deliveryId: 'c', ...unpaid }),
    delivery({ deliveryId: 'd', ...unpaid, deliveryStatus: { key: 4 } }),
  ]
  const { groups, singles } = cardsOf(list, 'o', false)
  expect([groups.map((group) => group.list.map((it) => it.deliveryId)), singles.map((it) => it.deliveryId)]).toEqual([
    [['a', 'c']],
    ['b', 'd'],
  ])
  // For the factory nothing is grouped, so the four deliveries remain single cards.
  expect(cardsOf(list, 'o', true).singles).toHaveLength(4)
})

// The last hour of a day ends at 24:00 and not at 00:00, which would look like the start of the
// day. The end keeps two digits, as 08:00 to 09:00 shows, and without a booking the text is empty.
test.each([
  ['2026-05-06 09:00', '2026-05-06 09:00~10:00'],
  ['2026-05-06 23:00', '2026-05-06 23:00~24:00'],
  ['2026-05-06 08:00', '2026-05-06 08:00~09:00'],
  [undefined, ''],
])('hourFrom shows the booked hour %s as "%s"', (start, expected) => expect(hourFrom(start)).toBe(expected))

test('an hour that is already booked or has begun cannot be booked', () => {
  const day = '2026-05-06'
  const offered = [{ resPickingDate: day, pickingTimeList: [{ resStartPickingTime: '08:00', resEndPickingTime: '11:00' }] }]
  const range = { startPickingDate: day, endPickingDate: day }
  // The offer from 08:00 to 11:00 is cut into three hours. At 08:05 the first has begun, the
  // second is in the list of booked hours, and the third is free.
  const [today] = toBookingGrid(range, offered, [`${day} 09:00`], new Date(`${day}T08:05:00`))
  expect(today!.hours.map(({ start, status }) => `${start} ${status}`)).toEqual(['08:00 不可预约', '09:00 已预约', '10:00 空闲'])
})

test('after a change of the range, the remaining days keep their hours, and new days get those of 全部', () => {
  const now = new Date('2026-05-01T08:00:00')
  const hours = (startTime: string) => [{ startTime, endTime: '18:00' }]
  // The result starts with the row 全部, whose hours serve as the pattern, followed by one row for
  // each day. Two days therefore give three rows.
  const [pattern, first, second] = daysBetween('2026-05-06', '2026-05-07', [], now)
  second!.time = hours('09:00')
  // The new range drops 05.06, keeps 05.07 and adds 05.08. The pattern is still empty, so the
  // added day is unset, while 05.07 keeps its 09:00.
  const own = daysBetween('2026-05-07', '2026-05-08', [pattern!, first!, second!], now)
  expect(own.map((day) => [day.showDate, day.time[0]!.startTime, isUnset(day)])).toEqual([
    ['全部', '', true],
    ['05.07', '09:00', false],
    ['05.08', '', true],
  ])
  // Now the pattern starts at 10:00. The added day takes this over, but 05.07 was set on its own
  // and stays at 09:00.
  const shared = daysBetween('2026-05-07', '2026-05-08', [{ ...pattern!, time: hours('10:00') }, second!], now)
  expect(shared.map(({ time }) => time[0]!.startTime)).toEqual(['10:00', '09:00', '10:00'])
})

// The time to pay is 30 minutes: at 09:29 one minute or 60,000 ms is left, and at 09:30 exactly
// nothing.
test.each([
  ['2026-05-06T09:29:00', 60_000],
  ['2026-05-06T09:30:00', 0],
])('at %s, a trade order created at 09:00 can still be paid for %i ms', (now, timeLeft) => {
  onTestFinished(() => void vi.useRealTimers())
  vi.setSystemTime(new Date(now))
  expect(timeToPay({ tradeOrderGmtCreate: '2026-05-06 09:00:00' })).toBe(timeLeft)
})
