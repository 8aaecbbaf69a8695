/*
 * Models a market order as a series of stages, each of which is paid by the buyer, worked on by
 * the provider and settled by the buyer. The order's status isn't stored but follows from the
 * first unsettled stage, unless an open offer or a cancellation overrides it. Steps that move a
 * stage go through `step`, which checks the state first, and then record an event. Payments lead
 * back into `pay` by a callback, and the `as…` methods translate the current state into the format
 * of the API.
 */
import type { CooperationGoods, PayStage, PayStageStatus } from '../../src/http/groups/market'
import type {
  MarketOrder,
  MarketOrderRow,
  MarketOrderStatus,
  OrderReceipt,
  OrderType,
  StageEvaluation,
  StageEvent,
} from '../../src/http/groups/order'
import { refuse, type World } from '../core'
import type { Person } from '../records'
import { createPayment, type Payment } from '../payments'
import { timestamp } from '../sample'
import { registrationOf } from './buyers'

export type OrderedGoods = CooperationGoods & { skuId?: string }

/**
 * Also used in the message with which `step` refuses a call.
 */
const states: Record<MarketOrderStatus, string> = {
  BUYER_TO_BE_ALLOCATED: '待确认',
  BUYER_TO_BE_SIGN: '待签署',
  TO_BE_PAY: '待支付',
  UNDER_WAY: '进行中',
  TO_BE_SETTLED: '待结算',
  ENDED: '已完成',
  CANCELLED: '已取消',
}
/** The name of each stage status, and the status of an order whose current stage has it. */
const stageStates: Record<PayStageStatus, { name: string; order: MarketOrderStatus }> = {
  BUYER_TO_BE_PAID: { name: '甲方待支付', order: 'TO_BE_PAY' },
  MERCHANT_CONTENT_TO_BE_SUBMITTED: { name: '乙方待提交成果', order: 'UNDER_WAY' },
  BUYER_RESULTS_VALIDATION: { name: '甲方待确认结算', order: 'TO_BE_SETTLED' },
  PHASE_SUCCESSFULLY_SETTLED: { name: '已结算', order: 'ENDED' },
}
/**
 * Rounds an amount to two decimals but leaves it in yuan: 33.333 becomes 33.33.
 */
const cents = (yuan: number) => Math.round(yuan * 100) / 100
/**
 * Takes an index from 0, so 0 gives 第一阶段. There are ten numerals, so the index must not exceed 9.
 */
const ordinal = (i: number) => `第${'一二三四五六七八九十'[i]}阶段`

interface Stage {
  id: string
  name: string
  rate: number
  /**
   * Calculated by `change`, not read from the goods later.
   */
  amount: number
  status: PayStageStatus
  files: string[]
  evaluation?: Pick<StageEvaluation, 'grade' | 'evaluateStr' | 'img'>
}

/** The terms of an order. The rates of the stages are percentages that add up to 100. */
export interface Terms {
  goods: OrderedGoods[]
  stages: { name: string; rate: number }[]
}

export interface Provider {
  name: string
  /** An expert has none. */
  enterpriseId?: string
  location: string
}

export interface NewOrder extends Terms {
  buyer: Person
  /** The enterprise for which the buyer orders. */
  enterprise?: string
  type: OrderType
  name: string
  provider: Provider
  cityCode: string
  /** The demand to which the provider responds. */
  demandId?: string
  /** Set for an offer, until `accept` makes it an order. */
  offer?: 'BUYER_TO_BE_ALLOCATED' | 'BUYER_TO_BE_SIGN'
  at?: string
  /** Gives the goods back to the stock. */
  onCancel?: () => void
}

/** An order of the market, from the offer to its end. Each step is refused if it is out of order. */
export class Order {
  readonly id: string
  readonly code: string
  readonly createdAt: string
  stages: Stage[] = []
  goods: OrderedGoods[] = []
  events: StageEvent[] = []
  receipts: OrderReceipt[] = []
  /**
   * All payments ever created for this order, the latest last. `payment` may return the last one
   * again, and `cancel` marks them all.
   */
  private readonly trades: Payment[] = []
  /** Replaces the status that follows from the stages. */
  private statusOverride?: 'BUYER_TO_BE_ALLOCATED' | 'BUYER_TO_BE_SIGN' | 'CANCELLED'

  constructor(
    private readonly world: World,
    readonly details: NewOrder,
  ) {
    const { offer, at = timestamp() } = details
    // The id has to exist before `change`, which builds the stage ids from it.
    this.id = world.newId('o')
    // The digits of the creation time followed by the last three characters of the id.
    this.code = `SC${at.replace(/\D/g, '')}${this.id.slice(-3).toUpperCase()}`
    this.createdAt = at
    this.statusOverride = offer
    // Must come before the first event: `addEvent` reads the id of the current stage by default,
    // and without stages there is none.
    this.change(details)
    // A direct order is confirmed at once and gets both events, while an offer gets the second one
    // from `accept`.
    this.addEvent('COLLABORATE_START', offer ? '乙方发来合作申请' : '甲方下单', at)
    if (!offer) this.addEvent('COLLABORATE_CONFIRM', '合作已建立', at)
  }

  get amount(): number {
    return cents(this.goods.reduce((sum, { amount }) => sum + amount, 0))
  }
  /** The index of the current stage. */
  get stageIndex(): number {
    // Once all stages are settled the index stays on the last one, so `stage` remains usable and
    // the status becomes ENDED. This requires at least one stage.
    const open = this.stages.findIndex(({ status }) => status !== 'PHASE_SUCCESSFULLY_SETTLED')
    return open < 0 ? this.stages.length - 1 : open
  }
  get stage(): Stage {
    return this.stages[this.stageIndex]!
  }
  get status(): MarketOrderStatus {
    // The current stage is settled only when no open one is left, so settling an early stage leads
    // to TO_BE_PAY for the next, not to ENDED.
    return this.statusOverride ?? stageStates[this.stage.status].order
  }
  get canCancel(): boolean {
    // The index matters because TO_BE_PAY returns before each later stage, when money has already
    // been paid.
    return this.status === 'TO_BE_PAY' && this.stageIndex === 0
  }

  /** Sets the terms and resets all stages. */
  change({ goods, stages }: Terms): void {
    // The goods go first, because `amount` is calculated from them.
    this.goods = goods
    let remainingAmount = this.amount
    this.stages = stages.map(({ name, rate }, i) => {
      // The last stage takes what remains, so that rounding never changes the sum. For 100.01 at
      // 20, 30, 40 and 10 percent the stages are 20.00, 30.00, 40.00 and 10.01.
      const amount = i === stages.length - 1 ? cents(remainingAmount) : cents((this.amount * rate) / 100)
      remainingAmount -= amount
      return { id: `${this.id}-${i + 1}`, name, rate, amount, status: 'BUYER_TO_BE_PAID', files: [] }
    })
  }

  accept(at?: string): void {
    // Passes only for the two states of an offer; an accepted, direct or cancelled order is
    // refused.
    if (!this.statusOverride?.startsWith('BUYER_')) refuse('该合作申请已处理')
    // Without the override the status follows from the stages again, which makes a new order ready
    // to be paid.
    this.statusOverride = undefined
    this.addEvent('COLLABORATE_CONFIRM', '合作已建立', at)
  }

  cancel(at?: string): void {
    if (!this.canCancel) refuse(this.status === 'CANCELLED' ? '订单已取消' : '订单已支付，不能取消')
    // From here on `step` refuses everything, and a second `cancel` is refused too, so the stock
    // is given back only once.
    this.statusOverride = 'CANCELLED'
    for (const trade of this.trades) trade.state = 'Cancel'
    this.details.onCancel?.()
    this.addEvent('CANCEL', '甲方取消订单', at)
  }

  /**
   * Creates a payment for the cashier: each time a new trade order, so that a stage can be paid twice. If nothing is due, returns the last
   * payment, whose state shows why.
   */
  payment(): Payment {
    // Keeps the stage of this moment for the callback below, which may run when the order has
    // moved on.
    const { stage, stageIndex } = this
    if (this.status !== 'TO_BE_PAY') return this.trades.at(-1) ?? refuse('当前订单无需支付')
    const trade = createPayment(this.world, {
      id: this.world.newId('pay'),
      amount: stage.amount,
      title: `${this.details.name} ${ordinal(stageIndex)}`,
      // Pays only if this very stage is still due. With two payments open for one stage, the
      // second finds the order UNDER_WAY and changes nothing. Since `change` creates new stage
      // objects, payments made for the old terms no longer count either.
      onPaid: () => this.status === 'TO_BE_PAY' && this.stage === stage && this.pay(),
    })
    this.trades.push(trade)
    return trade
  }

  pay(at?: string): void {
    // The stage stays current after this step, so the title and amount of the event still refer to
    // the stage just paid.
    this.step('BUYER_TO_BE_PAID', 'MERCHANT_CONTENT_TO_BE_SUBMITTED')
    this.addEvent('PAY', `甲方已支付${ordinal(this.stageIndex)}款项`, at, {
      支付信息: [{ name: '支付金额(元)', info: this.stage.amount.toFixed(2) }],
    })
  }

  /** The provider submits the results of the current stage. */
  submit(detailInfo: StageEvent['detailInfo'], at?: string): void {
    this.step('MERCHANT_CONTENT_TO_BE_SUBMITTED', 'BUYER_RESULTS_VALIDATION')
    this.addEvent('SUBMIT', `乙方提交${ordinal(this.stageIndex)}成果`, at, detailInfo)
  }

  reject(reason: string, pictures: string[] = [], files: string[] = [], at?: string): void {
    // Goes back one state, not to the payment: the provider can submit again for the money already
    // paid.
    this.step('BUYER_RESULTS_VALIDATION', 'MERCHANT_CONTENT_TO_BE_SUBMITTED')
    this.addEvent('REJECT', `甲方拒绝${ordinal(this.stageIndex)}结算`, at, {
      拒绝结算: [
        { name: '拒绝原因', info: reason },
        { name: '图片', info: pictures, type: 'PIC' },
        { name: '附件', info: files, type: 'FILE' },
      ],
    })
  }

  settle(at?: string): void {
    // Id, amount and index are read before the step, since settling makes the next stage current.
    // Read afterwards, they would describe that one and the event would be filed under it.
    const { id, amount } = this.stage
    const settledIndex = this.stageIndex
    this.step('BUYER_RESULTS_VALIDATION', 'PHASE_SUCCESSFULLY_SETTLED')
    this.addEvent(
      'SETTLE',
      `甲方确认${ordinal(settledIndex)}结算`,
      at,
      { 结算信息: [{ name: '结算金额(元)', info: amount.toFixed(2) }] },
      id,
    )
  }

  attach(files: string[], note: string, at?: string): void {
    // Changes no status and so doesn't use `step`. The files join the current stage, which is the
    // last one when all are settled.
    this.stage.files.push(...files)
    this.addEvent('UPLOAD', '甲方上传附件', at, {
      附件: [
        { name: '附言', info: note },
        { name: '附件', info: files, type: 'FILE' },
      ],
    })
  }

  private step(from: PayStageStatus, to: PayStageStatus): void {
    // An override blocks every step, so neither an open offer nor a cancelled order can move.
    // Otherwise the current stage must be exactly in `from`; paying twice, for instance, is
    // refused with 订单进行中.
    if (this.statusOverride || this.stage.status !== from) refuse(`订单${states[this.status]}`)
    this.stage.status = to
  }

  private addEvent(
    key: string,
    eventTitle: string,
    at = timestamp(),
    detailInfo: StageEvent['detailInfo'] = {},
    stageId = this.stage.id,
  ): void {
    // Events about the cooperation as a whole belong to no stage. Others go to the current stage
    // unless the caller names one, as `settle` does.
    const isBefore = key.startsWith('COLLABORATE')
    this.events.push({
      stageId: isBefore ? '' : stageId,
      eventType: { key, name: eventTitle },
      eventTitle,
      createDate: at,
      detailInfo,
    })
  }

  /**
   * Goods without a `skuId` get an id made of the order id and their position, to tell the rows
   * apart.
   */
  asRow(): MarketOrderRow {
    return {
      id: this.id,
      name: this.details.name,
      status: { key: this.status, name: states[this.status] },
      skuVOList: this.goods.map(({ skuId, pic, name, skuSpecifications = [] }, i) => ({
        id: skuId ?? `${this.id}-sku${i}`,
        picture: pic,
        skuName: name,
        skuSpecifications,
      })),
      amount: this.amount,
    }
  }

  /**
   * Counts the current stage from 1, unlike `stageIndex`. Without an enterprise the buyer's own
   * name stands as party A, and the address is blank if none is registered. Goods and receipts are
   * the order's own arrays, not copies.
   */
  asRecord(): MarketOrder {
    const { buyer, enterprise, provider, cityCode, demandId } = this.details
    return {
      ...this.asRow(),
      code: this.code,
      currentStage: this.stageIndex + 1,
      canCancel: this.canCancel,
      demandId,
      gmtCreate: this.createdAt,
      partyAName: enterprise ?? buyer.name,
      partyAEnterpriseLocation: registrationOf(enterprise).address,
      partyALinkman: buyer.name,
      partyAPhone: buyer.phone,
      partyBName: provider.name,
      partyBEnterpriseId: provider.enterpriseId,
      partyBEnterpriseLocation: provider.location,
      cityCode,
      receiptVoList: this.receipts,
      goodsList: this.goods,
    }
  }

  /**
   * Gives the status of each stage by itself, so an overridden order still shows its first stage
   * as waiting for payment.
   */
  asStages(): PayStage[] {
    return this.stages.map(({ id, name, rate, amount, status }, i) => ({
      stageId: id,
      nodeName: name,
      chinaNum: ordinal(i),
      status: { key: status, name: stageStates[status].name },
      rate,
      amount,
    }))
  }

  /** A row for each stage that can be evaluated. */
  asEvaluations(): StageEvaluation[] {
    // Only settled stages appear. One without an evaluation is marked NOT_EVALUATE and has no
    // grade, text or pictures, as spreading undefined adds nothing.
    return this.stages
      .filter(({ status }) => status === 'PHASE_SUCCESSFULLY_SETTLED')
      .map(({ id, name, evaluation }) => ({
        stageId: id,
        nodeName: name,
        evaluateType: evaluation ? { key: 'EVALUATE', name: '已评价' } : { key: 'NOT_EVALUATE', name: '未评价' },
        ...evaluation,
      }))
  }
}
