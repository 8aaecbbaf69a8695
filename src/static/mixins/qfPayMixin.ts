import { defineComponent } from 'vue'
import { CallError } from '@/http/envelope'
import type { PaymentInfo } from '@/http/groups/qfPay'

type PayParam = Pick<PaymentInfo, 'infoId' | 'orderNo' | 'actionId' | 'appKey' | 'sign'>

const states: Record<string, string> = { SUCCEED: '已支付', CANCEL: '已取消' }

/** Pays an order at the platform's cashier. The page that has it reloads when it shows again with `needRefresh`. */
export const qfPayMixin = defineComponent({
  data: () => ({
    /** The payment action of the cashier that was opened last. */
    actionId: '',
    needRefresh: false,
    asksPayment: false,
  }),
  methods: {
    /** `callback` runs when the order turns out not to be payable any more. */
    async goPay(orderId: string, tradeOrderId: string, systemid?: string, callback?: () => unknown) {
      if (!tradeOrderId) return this.$d.toast('未获取到交易单id')
      if (this.asksPayment) return
      this.asksPayment = true
      try {
        const own = systemid ? { systemid } : {}
        const info = await this.$d.api.qfPay.getPaymentInfo<PaymentInfo>(own, [orderId, tradeOrderId], { no500Tips: true })
        const { payable, tradeStatus, infoId, orderNo, actionId, appKey, sign } = info
        if (payable) {
          this.needRefresh = true
          await this.callAppPay({ infoId, orderNo, actionId, appKey, sign })
        } else {
          this.$d.toast(`当前订单${states[tradeStatus] ?? ''}`)
          if (typeof callback === 'function') this.$page.after(1500, callback)
        }
      } catch (failure) {
        if (!(failure instanceof CallError)) throw failure
        if (!failure.told) this.$d.toast(failure.answer.msg)
      } finally {
        this.asksPayment = false
      }
    },
    async callAppPay(payParam: PayParam) {
      this.actionId = payParam.actionId
      const line = await this.$pages.open('/pages/rootcenterbiz/pay-webview/index')
      line.emit('transParam', { params: { ...payParam, payFrom: 'form', mainColor: '67CA90' } })
    },
  },
})
