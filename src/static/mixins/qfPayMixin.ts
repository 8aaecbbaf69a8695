import { defineComponent } from 'vue'
import type { PaymentInfo } from '@/http/groups/qfPay'
import { cashierParams, openCashier } from '@/pages/rootcenterbiz/pay-webview/open'
import { tellFailure } from '@/utils/telling'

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
        const info = await this.$d.api.qfPay.getPaymentInfo(own, [orderId, tradeOrderId], { no500Tips: true })
        if (info.payable) {
          this.needRefresh = true
          await this.callAppPay(info)
        } else {
          this.$d.toast(`当前订单${states[info.tradeStatus] ?? ''}`)
          if (typeof callback === 'function') this.$page.after(1500, callback)
        }
      } catch (failure) {
        tellFailure(failure)
      } finally {
        this.asksPayment = false
      }
    },
    async callAppPay(info: PaymentInfo) {
      this.actionId = info.actionId
      await openCashier({ ...cashierParams(info, 'form'), mainColor: '67CA90' })
    },
  },
})
