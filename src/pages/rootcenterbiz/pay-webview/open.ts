import type { PaymentInfo } from '@/http/groups/qfPay'
import { doorTo } from '@/shell/opening'

/** What the cashier is told, in this order. */
export type CashierParams = Pick<PaymentInfo, 'infoId' | 'orderNo' | 'actionId' | 'appKey' | 'sign'> & {
  payFrom: 'form' | 'qrcode'
  mainColor?: string
}

export const cashierParams = (
  { infoId, orderNo, actionId, appKey, sign }: PaymentInfo,
  payFrom: CashierParams['payFrom'],
): CashierParams => ({
  infoId,
  orderNo,
  actionId,
  appKey,
  sign,
  payFrom,
})

export const cashier = doorTo<{ params: CashierParams }>('/pages/rootcenterbiz/pay-webview/index')

/** The platform's cashier; it closes as soon as the payment is there. */
export const openCashier = (params: CashierParams) => cashier.open({ params })
