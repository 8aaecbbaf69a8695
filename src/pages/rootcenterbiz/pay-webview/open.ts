import { dEnv } from '@/edition'
import type { PaymentInfo } from '@/http/groups/qfPay'
import { definePageApi } from '@/shell/page-api'
import type { BegunPayment } from '@/utils/begun-payments'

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

/** The cashier takes the values as they are: an escaped sign would be a wrong one. It is not told what there is not. */
export function cashierAddress(parameters: object): string {
  const known = Object.entries(parameters).filter(([, value]) => value !== undefined && value !== null)
  const pairs = known.map(([name, value]) => `${name}=${String(value).replace(/[&# ]/g, encodeURIComponent)}`)
  return `${dEnv.ROOT_H5_URL}/#/pages/cashier/index?${pairs.join('&')}`
}

/** What the payment is for, and what it can be opened for again. */
export type Purpose = Partial<Pick<BegunPayment, 'about' | 'order'>>

export const cashier = definePageApi<{ params: CashierParams; purpose: Purpose }>('/pages/rootcenterbiz/pay-webview/index')

/** The platform's cashier; it closes as soon as the payment is there, and notes what has become of it. */
export const openCashier = (params: CashierParams, purpose: Purpose = {}) => cashier.open({ params, purpose })
