/*
 * Models one order between a customer and a factory as a state machine and keeps its goods,
 * progress and payments together. The status runs from 1 to 6, or to 7 if the order is cancelled
 * before acceptance; orders of type 2 also pass through the pickup of materials. Once work has
 * begun, feedback, deliveries, scores and payments change only their own data, and one shared
 * method then derives the status from it. A payment covers one or more scored deliveries. Reading
 * the full record also clears away expired payments.
 */
import type {
  OfferedPickingDay,
  OrderTechnology,
  PickingRecord,
  TechnologyRow,
  TradeStatus,
  TradingDelivery,
  TradingOrder,
  TradingOrderRow,
} from '../../src/http/groups/trading'
import { ensureFound, refuse, type World } from '../core'
import { createPdf } from '../mail/pdf'
import type { Person } from '../records'
import { createPayment, paymentOf } from '../payments'
import { picture } from '../pictures'
import { day, timestamp } from '../sample'
import { findFirm, payTypes, workTypes } from './firms'

const states: Record<TradeStatus, string> = {
  1: '待接单',
  2: '待领料',
  3: '加工中',
  4: '待收货',
  5: '待支付',
  6: '交易成功',
  7: '交易取消',
}
const deliveryStates = { 1: '待收货', 2: '待质检', 3: '待支付', 4: '已支付' }
/**
 * Despite the name the result stays in yuan, rounded to two decimals: 33.3333 becomes 33.33.
 */
const cents = (yuan: number) => Math.round(yuan * 100) / 100
const sum = (numbers: number[]) => numbers.reduce((total, it) => total + it, 0)

export interface Party {
  id: string
  name: string
  address: string
  phone: string
  logo: string
}

export interface NewTradeOrder {
  id: string
  client: Party
  /** Missing until a factory accepts an order by its QR code. */
  service?: Party
  /**
   * Type and payType are positions in workTypes and payTypes plus 1. With type 2 the factory
   * supplies labour only, so accept leads to the pickup of materials first.
   */
  type: 1 | 2
  payType: 1 | 2
  settlePeriod?: number
  technologies: TechnologyRow[]
  technologyCriterion: string[]
  planIds: string[]
  created?: string
}

interface Delivery {
  id: string
  status: 1 | 2 | 3 | 4
  rows: TradingDelivery['deliveryDetail']
  sentAt: string
  received?: string
  address?: string
  /**
   * Id of the trade that currently covers this delivery; cancelTrade clears it, which frees the
   * delivery for a new one.
   */
  trade?: string
}

interface Trade {
  id: string
  created: string
  /**
   * The same objects as in the order's list, so marking them as paid here shows there too.
   */
  deliveries: Delivery[]
}

/** The time to pay a trade order. */
export const paymentTimeout = { ms: 30 * 60_000 }

/** An order between a customer and a factory. Each step is refused if it is out of order. */
export class TradeOrder {
  status: TradeStatus = 1
  /**
   * Made by asRecord on the first read, only for payType 1, and then kept.
   */
  private agreement?: string
  readonly created: string
  received?: string
  cancelled?: string
  picking?: PickingRecord & { offered: OfferedPickingDay[] }
  /**
   * 1: not asked for, 2: asked for, 3: passed. It is separate from status and must reach 3 before
   * feedback or deliver.
   */
  inspection = 1
  deliveries: Delivery[] = []
  trades: Trade[] = []
  grade: number | null = null
  invoice?: TradingOrder['invoiceInfo']
  service?: Party
  private progressByTechnology = new Map<string, { count: number; time: string }>()

  constructor(
    private world: World,
    readonly details: NewTradeOrder,
  ) {
    this.created = details.created ?? timestamp()
    this.service = details.service
  }

  get id(): string {
    return this.details.id
  }
  get money(): number {
    return cents(sum(this.details.technologies.map(({ totalPrice }) => Number(totalPrice))))
  }

  private requireStatus(...allowed: TradeStatus[]): void {
    if (!allowed.includes(this.status)) refuse(`订单${states[this.status]}，不能进行此操作`)
  }

  accept(by: Party, time = timestamp()): void {
    this.requireStatus(1)
    // An order already meant for one factory can be accepted only by that one; an open order goes
    // to the first that accepts.
    if (this.service && this.service.id !== by.id) refuse('该订单已派给其他工厂')
    this.service = by
    this.received = time
    this.status = this.details.type === 2 ? 2 : 3
  }

  cancel(time = timestamp()): void {
    this.requireStatus(1)
    this.status = 7
    this.cancelled = time
  }

  // Materials

  /** No picking days have been offered, or they have passed without a booking. */
  get needsPickingDays(): boolean {
    // The dates are compared as yyyy-MM-dd text, and the last day itself still counts as open.
    return !this.picking || (this.picking.status === 1 && this.picking.endPickingDate < day())
  }

  offerPicking({
    address,
    contactsName,
    contactsPhone,
    from,
    to,
    days,
  }: Record<'address' | 'contactsName' | 'contactsPhone' | 'from' | 'to', string> & { days: OfferedPickingDay[] }): void {
    this.requireStatus(2)
    if (!this.needsPickingDays) refuse('已发起领料')
    this.picking = {
      id: `pick-${this.id}`,
      status: 1,
      address,
      contactsName,
      contactsPhone,
      startPickingDate: from,
      endPickingDate: to,
      voucher: null,
      clientId: null,
      serviceId: null,
      offered: days,
    }
  }

  bookPicking(hour: string, person: { name: string; phone: string }): void {
    this.requireStatus(2)
    const picking = ensureFound(this.picking, '对方尚未发起领料')
    if (picking.status !== 1) refuse('领料时间已预约')
    // Only full hours in fixed width pass, because the comparison below works on text.
    if (!/^\d{4}-\d\d-\d\d \d\d:00$/.test(hour)) refuse('请选择领料时间')
    const [date = '', time = ''] = hour.split(' ')
    // The start belongs to a slot and the end does not, so 09:00 to 12:00 accepts 11:00 but not
    // 12:00. An end of 00:00 means midnight, which as text sorts before the other hours, hence its
    // own case.
    const isOffered = picking.offered.some(
      ({ resPickingDate, pickingTimeList }) =>
        resPickingDate === date &&
        pickingTimeList.some(({ resStartPickingTime: start, resEndPickingTime: end }) => start <= time && (time < end || end === '00:00')),
    )
    if (!isOffered) refuse('该时间不在可领料时间内')
    Object.assign(picking, { status: 2, pickingDate: hour, pickingPeopleName: person.name, pickingPeoplePhone: person.phone })
  }

  /** 1: both sides sign in the app, 2: the customer uploads the signed paper. */
  choosePicking(mode: 1 | 2): string | null {
    this.requireStatus(2)
    const picking = ensureFound(this.picking, '对方尚未发起领料')
    if (picking.status !== 2) refuse('请等待工厂预约领料时间')
    if (picking.serviceId) refuse('工厂已签字，不能更换方式')
    // A customer who has signed may still change to paper if the factory doesn't sign.
    if (picking.clientId && mode === 1) refuse('您已签字，请等待工厂签字')
    // Switching to paper drops the customer's own signature, since the signed paper replaces it.
    picking.clientId = null
    picking.confirmType = mode === 1 ? { key: 1, name: '线上领料' } : { key: 2, name: '手动领料' }
    // Online, the voucher starts as the blank slip; confirmPicking takes a voucher that still
    // contains it as not signed.
    picking.voucher = mode === 1 ? [this.pickingSlip] : null
    return mode === 1 ? this.pickingSlip : null
  }

  get pickingSlip(): string {
    return picture('photo', 'clipboard-text', `领料单 ${this.id}`)
  }

  confirmPicking(signer: Person, voucher: string[], signPersonId: string): void {
    this.requireStatus(2)
    const picking = ensureFound(this.picking, '对方尚未发起领料')
    if (!picking.confirmType) refuse('请先选择领料方式')
    if (!voucher.length) refuse(picking.confirmType?.key === 1 ? '请先签字' : '请上传领料单')
    // Paper needs only the customer's upload and starts the work at once. Online continues below
    // and needs both signatures.
    if (picking.confirmType?.key === 2) {
      picking.voucher = voucher
      this.status = 3
      return
    }
    if (signPersonId !== signer.identityId) refuse('签字人不是当前登录人')
    if (voucher.includes(this.pickingSlip)) refuse('请先签字')
    if (picking.clientId) refuse('已确认领料')
    picking.clientId = signPersonId
    // The two sides may sign in either order; whoever comes second starts the work. signPicking
    // does the same for the factory.
    if (picking.serviceId) this.status = 3
  }

  signPicking(signer: Person, file: string, signPersonId: string): void {
    this.requireStatus(2)
    const picking = ensureFound(this.picking, '对方尚未发起领料')
    if (picking.confirmType?.key !== 1) refuse('该订单不是线上领料')
    if (signPersonId !== signer.identityId) refuse('签字人不是当前登录人')
    if (!file) refuse('请先签字')
    if (picking.serviceId) refuse('已签字')
    picking.serviceId = signPersonId
    if (picking.clientId) this.status = 3
  }

  // Work

  askInspection(): void {
    this.requireStatus(3, 4)
    if (this.inspection !== 1) refuse('样品质检已发起')
    this.inspection = 2
  }
  inspect(): void {
    this.requireStatus(3, 4)
    if (this.inspection !== 2) refuse(this.inspection === 1 ? '工厂尚未发起样品质检' : '样品已质检')
    this.inspection = 3
  }

  /**
   * Runs completely before the callers change anything, so one bad row refuses the whole set. Rows
   * with 0 are allowed, but at least one must be above 0.
   */
  private checkCounts(rows: { technologyId: string; count: number }[], remainingOf: (id: string) => number, label: string): void {
    for (const { technologyId, count } of rows) {
      const technology = ensureFound(
        this.details.technologies.find(({ id }) => id === technologyId),
        '工艺不存在',
      )
      if (!Number.isInteger(count) || count < 0) refuse(`${label}只能是整数`)
      if (count > remainingOf(technologyId)) refuse(`「${technology.technologyName.value}」${label}不能大于剩余数量`)
    }
    if (!rows.some(({ count }) => count > 0)) refuse(`请输入${label}`)
  }

  feedback(rows: { technologyId: string; count: number }[], time = timestamp()): void {
    this.requireStatus(3)
    if (this.inspection !== 3) refuse('样品尚未通过质检')
    this.checkCounts(rows, (id) => this.orderedQuantity(id) - this.processedQuantity(id), '完成数量')
    // Adds to the earlier total. Rows with 0 are skipped so that their last report time stays.
    for (const { technologyId, count } of rows)
      if (count) this.progressByTechnology.set(technologyId, { count: this.processedQuantity(technologyId) + count, time })
    this.updateStatus()
  }

  deliver(rows: { technologyId: string; count: number }[], time = timestamp()): Delivery {
    this.requireStatus(3, 4)
    if (this.inspection !== 3) refuse('样品尚未通过质检')
    this.checkCounts(rows, (id) => this.orderedQuantity(id) - this.deliveredQuantity(id), '交货数量')
    const delivery: Delivery = {
      id: this.world.newId('dl'),
      status: 1,
      sentAt: time,
      rows: rows.map(({ technologyId, count }) => ({
        technologyId,
        technologyName: this.details.technologies.find(({ id }) => id === technologyId)!.technologyName.value,
        deliveryQuantity: count,
      })),
    }
    this.deliveries.push(delivery)
    this.updateStatus()
    return delivery
  }

  /**
   * Finds a delivery and insists on the exact status before the caller moves it on, so a delivery
   * can't skip receipt or scoring on its way to payment.
   */
  private requireDelivery(id: unknown, status: Delivery['status']): Delivery {
    const delivery = ensureFound(
      this.deliveries.find((it) => it.id === id),
      '交货单不存在',
    )
    if (delivery.status !== status) refuse(`该批货物${deliveryStates[delivery.status]}，不能进行此操作`)
    return delivery
  }
  receive(id: unknown, address: string, time = timestamp()): void {
    // An empty address refuses while the arguments are built, before Object.assign writes
    // anything.
    Object.assign(this.requireDelivery(id, 1), { status: 2, address: address || refuse('请输入交货地址'), received: time })
    this.updateStatus()
  }
  score(id: unknown): void {
    this.requireDelivery(id, 2).status = 3
    this.updateStatus()
  }

  // Payment

  /** For the same deliveries, returns the same trade order. */
  createTrade(ids: string[]): Trade {
    // Must come first: deliveries still tied to an expired trade would otherwise lead back to it
    // or be refused below.
    this.cancelExpiredTrades()
    const deliveries = ids.map((id) => this.requireDelivery(id, 3))
    if (!deliveries.length) refuse('请选择要支付的交货单')
    // The same set in another order also matches. A set that only overlaps an open trade gets past
    // this and is refused next.
    const existing = this.trades.find(
      (trade) => trade.deliveries.length === deliveries.length && deliveries.every((it) => it.trade === trade.id),
    )
    if (existing) return existing
    if (deliveries.some((it) => it.trade)) refuse('所选交货单中有未支付订单，请先支付或取消')
    const trade: Trade = { id: this.world.newId('tr'), created: timestamp(), deliveries }
    for (const delivery of deliveries) delivery.trade = trade.id
    this.trades.push(trade)
    // The payment id equals the trade id, which is how cancelTrade finds it. The amount is fixed
    // here, and onPaid marks the captured deliveries and then moves the order on.
    createPayment(this.world, {
      id: trade.id,
      title: `加工费 ${this.id}`,
      amount: cents(sum(deliveries.map((it) => this.priceOfDelivery(it)))),
      isExpired: () => this.isExpired(trade),
      onPaid: () => {
        for (const delivery of deliveries) delivery.status = 4
        this.updateStatus()
      },
    })
    return trade
  }
  cancelTrade(id: unknown): void {
    const trade = ensureFound(
      this.trades.find((it) => it.id === id),
      '支付单不存在',
    )
    const payment = paymentOf(this.world, trade.id)
    if (payment?.state === 'Success') refuse('订单已支付，不能取消')
    if (payment) payment.state = 'Cancel'
    for (const delivery of trade.deliveries) delivery.trade = undefined
    // A new array rather than a splice, because cancelExpiredTrades calls this while it loops over
    // the old one.
    this.trades = this.trades.filter((it) => it !== trade)
  }
  /**
   * The form with slashes is parsed as local time, which is what timestamp writes. Exactly 30
   * minutes counts as expired.
   */
  private isExpired = ({ created }: Trade) => Date.now() - new Date(created.replaceAll('-', '/')).getTime() >= paymentTimeout.ms
  private cancelExpiredTrades(): void {
    // Both conditions count: a trade past its time stays until its payment is in state Cancel too,
    // so a paid one is not dropped.
    for (const trade of this.trades)
      if (this.isExpired(trade) && paymentOf(this.world, trade.id)?.state === 'Cancel') this.cancelTrade(trade.id)
  }
  applyInvoice(): void {
    this.requireStatus(6)
    if (this.invoice) refuse('已申请开票')
    this.invoice = { receiptType: '电子发票', receiptSpace: picture('photo', 'receipt', `发票 ${this.id}`) }
  }
  rate(grade: number): void {
    this.requireStatus(6)
    if (this.grade) refuse('订单已评价')
    this.grade = grade >= 1 && grade <= 5 ? grade : refuse('请选择评分')
  }

  // Derived values

  private orderedQuantity(technologyId: string): number {
    return Number(this.details.technologies.find(({ id }) => id === technologyId)?.semiFinishedProductsQuantity ?? 0)
  }
  private processedQuantity(technologyId: string): number {
    return this.progressByTechnology.get(technologyId)?.count ?? 0
  }
  private deliveredQuantity(technologyId: string, deliveries = this.deliveries): number {
    return sum(deliveries.flatMap(({ rows }) => rows.filter((row) => row.technologyId === technologyId).map((row) => row.deliveryQuantity)))
  }
  /**
   * The price of the first `count` pieces. Deliveries cost the difference of two such prices, so that rounding doesn't change the total.
   */
  private priceOf(technologyId: string, count: number): number {
    const { totalPrice = 0 } = this.details.technologies.find(({ id }) => id === technologyId) ?? {}
    // The fallback 1 avoids a division by zero when nothing was ordered.
    return cents((Number(totalPrice) * count) / (this.orderedQuantity(technologyId) || 1))
  }
  private priceOfDelivery(delivery: Delivery): number {
    // Prices depend on the order of sending, so the list must stay in that order. For 3 pieces at
    // 100 in total, single deliveries cost 33.33, then 66.67 - 33.33 = 33.34, then 100 - 66.67 =
    // 33.33, which adds up to 100.
    const earlierDeliveries = this.deliveries.slice(0, this.deliveries.indexOf(delivery))
    const prices = delivery.rows.map(({ technologyId, deliveryQuantity }) => {
      const alreadyDelivered = this.deliveredQuantity(technologyId, earlierDeliveries)
      return this.priceOf(technologyId, alreadyDelivered + deliveryQuantity) - this.priceOf(technologyId, alreadyDelivered)
    })
    return cents(sum(prices))
  }
  private updateStatus(): void {
    const { technologies } = this.details
    const isDone = technologies.every(({ id }) => this.processedQuantity(id) >= this.orderedQuantity(id))
    const isDelivered = technologies.every(({ id }) => this.deliveredQuantity(id) >= this.orderedQuantity(id))
    // The three checks follow each other so that one call can pass several statuses: if all goods
    // are delivered, scored and paid before the last feedback, that feedback leads from 3 through
    // 4 and 5 to 6. The length check matters, as every() is true for an empty list.
    if (this.status === 3 && isDone && this.deliveries.length) this.status = 4
    if (this.status === 4 && isDelivered && this.deliveries.every(({ status }) => status >= 3)) this.status = 5
    if (this.status === 5 && this.deliveries.every(({ status }) => status === 4)) this.status = 6
  }

  get progress(): number {
    const { technologies } = this.details
    const totalQuantity = sum(technologies.map(({ id }) => this.orderedQuantity(id)))
    // Weighted by pieces, from 0 to 1 in hundredths: 50 of 100 and 10 of 20 give 60 / 120 = 0.5.
    // An order without pieces gives 0.
    return totalQuantity ? Math.round((sum(technologies.map(({ id }) => this.processedQuantity(id))) / totalQuantity) * 100) / 100 : 0
  }

  asRow(side: 'client' | 'service'): TradingOrderRow {
    const other = side === 'client' ? this.service : this.details.client
    return {
      id: this.id,
      enterpriseName: other?.name ?? '',
      orderStatus: { key: this.status, name: states[this.status] },
      money: this.money,
      gmtCreate: this.created,
      deliveryDate: this.details.technologies[0]?.deliveryDate ?? '',
      pickingOrderDate: this.picking?.pickingDate,
      progress: this.progress,
      enterpriseId: this.details.client.id,
    }
  }

  asTechnologies(): OrderTechnology[] {
    return this.details.technologies.map(({ id, technologyName, semiFinishedProductsQuantity }) => ({
      technologyId: id,
      technologyName: technologyName.value,
      semiFinishedProductsQuantity,
      feedbackQuantityPerformed: this.processedQuantity(id),
      feedbackTime: this.progressByTechnology.get(id)?.time ?? null,
    }))
  }

  asRecord(): TradingOrder {
    // Reading has a side effect: it releases the deliveries of expired payments, so the trade ids
    // below are current.
    this.cancelExpiredTrades()
    const { client, type, payType, settlePeriod, technologies, technologyCriterion, planIds } = this.details
    const { service, picking } = this
    // Only payType 1 has an agreement, and ??= keeps later reads from making another file.
    if (payType === 1) this.agreement ??= createPdf(this.world, '服务协议.pdf', ['Service agreement', `Order ${this.id}`])
    const firm = service && findFirm(this.world, service.id)
    // Sorted as text, which for these timestamps is by time, so the last entry is the latest
    // report.
    const feedbackTimes = [...this.progressByTechnology.values()].map(({ time }) => time).toSorted()
    // The offered days are cut out of the pickup record, feedBackVo stays undefined until the
    // first report, and the address falls back to the customer's while no factory is set. The
    // phone of a firm found in the list goes before that of the party.
    return {
      id: this.id,
      orderStatus: { key: this.status, name: states[this.status] },
      type: workTypes[type - 1] as TradingOrder['type'],
      payType: payTypes[payType - 1]!,
      settlePeriod,
      money: this.money,
      gmtCreate: this.created,
      deliveryDate: `${technologies[0]?.deliveryDate ?? day(30)} 18:00:00`,
      receiveDate: this.received,
      cancelDate: this.cancelled,
      technologyCriterion,
      agreement: this.agreement,
      planIdList: planIds,
      invoiceInfo: this.invoice ?? null,
      enterpriseId: client.id,
      enterpriseName: client.name,
      enterpriseAddress: client.address,
      enterpriseContactsPhone: client.phone,
      enterpriseLogo: client.logo,
      serviceEnterpriseId: service?.id ?? null,
      serviceEnterpriseName: service?.name,
      contactsPhone: firm?.contactsPhone ?? service?.phone,
      serviceEnterpriseLogo: service?.logo,
      address: service?.address ?? client.address,
      pickingOrderInfoVO: picking ? (({ offered: _, ...record }) => record)(picking) : null,
      processInfoVOList: this.deliveries.map((delivery) => {
        const { id, status, rows, sentAt, received, address, trade } = delivery
        return {
          deliveryId: id,
          deliveryStatus: { key: status, name: deliveryStates[status] },
          deliveryDetail: rows,
          deliveryMoney: this.priceOfDelivery(delivery),
          applyDate: sentAt,
          deliveryDate: received,
          deliveryAddress: address,
          tradeId: trade,
          tradeOrderGmtCreate: this.trades.find((it) => it.id === trade)?.created,
        }
      }),
      feedBackVo: feedbackTimes.length
        ? {
            progress: this.progress,
            lastFeedBackDate: feedbackTimes.at(-1)!,
            technologyList: technologies.map(({ id, technologyName }) => ({
              technologyName: technologyName.value,
              processedQuantity: this.processedQuantity(id),
              unProcessQuantity: this.orderedQuantity(id) - this.processedQuantity(id),
              deliveryQuantity: this.deliveredQuantity(id),
              unDeliveryQuantity: this.orderedQuantity(id) - this.deliveredQuantity(id),
            })),
          }
        : undefined,
      technologyList: this.asTechnologies(),
      inspectionStatus: this.inspection,
      grade: this.grade,
      canApplyInvoice: this.status === 6 && !this.invoice,
    }
  }
}
