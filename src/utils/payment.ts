import type { ComponentCustomProperties } from 'vue'
import { dEnv } from '@/edition'
import { quiet, unheard } from '@/http/endpoints'
import type { PaymentInfo } from '@/http/groups/qfPay'
import { cashierAddress, cashierParams, openCashier } from '@/pages/rootcenterbiz/pay-webview/open'
import { toast } from '@/shell/notices'
import { sendOnce } from '@/sending/send-once'

type Host = Pick<ComponentCustomProperties, '$d' | '$page'>

/** What is paid: an order and the trade order that was made for it. */
export interface TradeOrder {
  orderId: string
  tradeId: string
  /** The unit that pays, if not the page's own. */
  systemid?: string
}

const states: Record<string, string> = { SUCCEED: '已支付', CANCEL: '已取消' }
/** Why there is nothing to pay any more. */
export const stateText = ({ tradeStatus }: PaymentInfo): string => `当前订单${states[tradeStatus] ?? ''}`

/** Everything that has to do with the platform's cashier. Only the server knows whether something is paid. */
export const payment = {
  /**
   * Opens the cashier, which closes by itself once it is paid; the answer is the payment's `actionId`, or an empty text.
   * `closed` follows when the user has read that there is nothing to pay any more.
   */
  async open({ $d, $page }: Host, { orderId, tradeId, systemid }: TradeOrder, closed?: () => unknown): Promise<string> {
    if (!tradeId) {
      toast('未获取到交易单id')
      return ''
    }
    let info: PaymentInfo | undefined
    const ask = async () => void (info = await $d.api.qfPay.getPaymentInfo(systemid ? { systemid } : {}, [orderId, tradeId], quiet))
    await sendOnce($page, ask, { about: 'cashier', asks: true })
    if (!info || !$page.isTop) return ''
    if (!info.payable) {
      toast(stateText(info))
      if (closed) $page.after(1500, closed)
      return ''
    }
    await openCashier({ ...cashierParams(info, 'form'), mainColor: '67CA90' })
    return info.actionId
  },

  /** A short link to the cashier, to be drawn as a code or sent to somebody else who pays. */
  async code({ $d }: Pick<Host, '$d'>, parameters: object): Promise<string> {
    const longUrl = cashierAddress(parameters)
    return `${dEnv.BASE_URL}/s/${await $d.api.others.shortUrl({ longUrl }, [], quiet)}`
  },

  /**
   * Asks, while the page is seen, until the payment is there: at once when a cashier above it, which closes by itself, has gone.
   * It ends with the page, or when the answer is called.
   */
  whenPaid({ $d, $page }: Host, actionId: string, paid: () => unknown, interval = 1500): () => void {
    let isOver = false
    const ask = async () => {
      const state = await $d.api.qfPay.getPayStateInfo({ actionId }, [], unheard).catch(() => undefined)
      if (isOver || !$page.isTop || state !== 'Success') return
      end()
      paid()
    }
    const stops = [$page.poll(interval, ask), $page.events.on('show', ask)]
    const end = () => {
      isOver = true
      stops.forEach((stop) => stop())
    }
    return end
  },
}
