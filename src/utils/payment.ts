import { computed, onBeforeUnmount, reactive, shallowRef, type ComponentCustomProperties } from 'vue'
import { dEnv } from '@/edition'
import { quiet, background } from '@/http/endpoints'
import { ApiError } from '@/http/envelope'
import type { PaymentInfo } from '@/http/groups/qfPay'
import { cashierAddress, cashierParams, openCashier } from '@/pages/rootcenterbiz/pay-webview/open'
import { dialog, toast } from '@/shell/notices'
import { submitOnce } from '@/submit/submit-once'
import { begunPayments, stateOf, type BegunPayment, type PaymentState, type TradeOrder } from './begun-payments'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | 'vJWT' | 'vUserInfo'>

const states: Record<string, string> = { SUCCEED: '已支付', CANCEL: '已取消' }
/** The message if an order can't be paid. */
export const stateText = ({ tradeStatus }: PaymentInfo): string => `当前订单${states[tradeStatus] ?? '暂时无法支付'}`

export interface TrackedPayment {
  readonly state: PaymentState
  /**
   * Call this before the user pays, or cancels what may already be paid. While a result is unknown, it asks the user. Returns whether to
   * continue.
   */
  confirmNoPendingPayment(): Promise<boolean>
}

/**
 * Payments in the platform's cashier. Only the server knows whether something is paid.
 *
 * A started payment is remembered for ten minutes, even if the phone ends the app (`begun-payments.ts`): the cashier adds the payment for
 * which it is opened, and `code` one that another person can make. A page with something to pay has
 *
 *     trackedPayment: payment.track(this, () => (isUnpaid ? stageId : ''), () => this.record.refresh())
 *
 * It shows the state with `<kolt-payment-state :of="trackedPayment" />`, hides the buttons that pay or cancel while `trackedPayment.state` is "paid", and
 * awaits `trackedPayment.confirmNoPendingPayment()` before each of these actions.
 */
export const payment = {
  /**
   * Opens the cashier, which closes automatically after the payment. Returns whether it was opened. A payment already started for `about`
   * continues with its trade order; `create` makes one if there is none or it was cancelled. If nothing can be paid, `closed` runs after
   * the message.
   */
  async open(host: Host, about: string, create: () => Promise<TradeOrder>, closed?: () => unknown): Promise<boolean> {
    const { $d, $page } = host
    const begun = begunPayments(host)
    const read = ({ orderId, tradeId, systemid }: TradeOrder) =>
      $d.api.qfPay.getPaymentInfo(systemid ? { systemid } : {}, [orderId, tradeId], quiet)
    let order = begun.all().findLast((it) => it.about === about && it.order)?.order
    let info: PaymentInfo | undefined
    const ask = async () => {
      info = order && (await read(order))
      // A trade order about which the platform returns nothing may have been paid.
      if (!order || info?.tradeStatus === 'CANCEL') {
        order = await create()
        info = order.tradeId ? await read(order) : undefined
      }
      if (!info) toast('未获取到交易单id')
    }
    const isKnown = await submitOnce($page, ask, { about: 'pay', idempotent: true })
    if (!isKnown || !info || !$page.isTop) return false
    if (info.payable) {
      await openCashier({ ...cashierParams(info, 'form'), mainColor: '67CA90' }, { about, order })
      return true
    }
    if (info.tradeStatus === 'SUCCEED') begun.save({ about, order, actionId: info.actionId, isPaid: true })
    toast(stateText(info))
    if (closed) $page.after(1500, closed)
    return false
  },

  /** A short link to the cashier, to be shown as a code or sent to another person who pays. */
  async code(host: Host, parameters: { actionId: string }, about: string): Promise<string> {
    const longUrl = cashierAddress(parameters)
    const code = await host.$d.api.others.shortUrl({ longUrl }, [], quiet)
    if (!code) throw new ApiError({ code: 500 })
    begunPayments(host).save({ about, actionId: parameters.actionId, byCode: true })
    return `${dEnv.BASE_URL}/s/${code}`
  },

  /**
   * Tracks the payments started for `about` (empty: nothing to pay) until the component is unmounted; call it in `data` or `created`.
   * `refresh` reloads what the page shows: when it appears again, and repeatedly after the payment until `about` changes. `isPaid` replaces
   * the request for the status. `action` is a payment that other people can make too: its status is requested even if none was started
   * here.
   */
  track(
    host: Host,
    about: () => string,
    refresh: () => Promise<unknown>,
    {
      isPaid = async (actionId: string) => (await host.$d.api.qfPay.getPayStateInfo({ actionId }, [], background)) === 'Success',
      action = (): string | undefined => undefined,
    } = {},
  ): TrackedPayment {
    const { $page } = host
    const begun = begunPayments(host)
    const startedPayments = shallowRef(begun.all())
    const relevantPayments = computed((): BegunPayment[] => {
      const begunHere = startedPayments.value.filter((it) => it.about === about())
      const actionId = action()
      return begunHere.length || !actionId ? begunHere : [{ actionId, about: about(), seenAt: 0 }]
    })
    const state = computed(() => stateOf(relevantPayments.value))

    /** Payments for other amounts of the same record: until it includes them, it may request the same money again. */
    const others = () => {
      const [record] = about().split(' ')
      return begun.all().filter((it) => it.about !== about() && it.about.startsWith(`${record} `))
    }

    const ask = async () => {
      const updatePayment = async ({ actionId, about, byCode }: BegunPayment) => {
        if (await isPaid(actionId).catch(() => false)) begun.save({ actionId, about, isPaid: true })
        // A code can be paid as long as its page shows it.
        else if (byCode) begun.save({ actionId })
      }
      // A record may request its next payment before the result of the last one is known here.
      const last = action() ? others().filter((it) => !it.isPaid) : []
      await Promise.all([...relevantPayments.value, ...last].map(updatePayment))
      startedPayments.value = begun.all()
    }

    let [isAsking, refreshedAt] = [false, -Infinity]
    const checkPayments = async (isBack: boolean) => {
      startedPayments.value = begun.all()
      if (isAsking || !relevantPayments.value.length) return
      isAsking = true
      if (state.value !== 'paid') await ask()
      // Reloads the order when the page appears again and, after a payment, at most every 3 s.
      if (isBack || (state.value === 'paid' && performance.now() - refreshedAt > 3000)) {
        await refresh().catch(() => {})
        refreshedAt = performance.now()
      }
      isAsking = false
    }
    const stops = [$page.poll(1500, () => checkPayments(false)), $page.events.on('show', () => checkPayments(true))]
    onBeforeUnmount(() => stops.forEach((stop) => stop()))

    const getOtherState = () => stateOf(others())
    const confirmNoPendingPayment = async () => {
      const other = getOtherState()
      if (state.value === 'unsure' || other) {
        const [content, confirmText] =
          other === 'paid' && state.value !== 'unsure'
            ? ['该单据刚支付过一笔，可能还在更新。确定要再支付一笔吗？', '再次支付']
            : ['刚才的支付还没有结果。如已付款，请再等等', '没有付款，继续']
        if (!(await dialog({ content, cancelText: '再等等', confirmText }))) return false
        $page.state.requesting = true
        await ask()
        $page.state.requesting = false
      }
      // False if a payment has succeeded meanwhile, because the user doesn't know that yet.
      return state.value !== 'paid' && (other === 'paid' || getOtherState() !== 'paid')
    }
    return reactive({ state, confirmNoPendingPayment })
  },
}
