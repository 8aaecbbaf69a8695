import { dEnv } from '@/edition'
import type { PaymentInfo } from '@/http/groups/qfPay'
import { definePageApi } from '@/shell/page-api'
import type { BegunPayment } from '@/utils/begun-payments'

/** The parameters of the cashier, in this order. */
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

/** The cashier doesn't decode the values, so an encoded signature would be wrong. Missing values are left out. */
export function cashierAddress(parameters: object): string {
  const known = Object.entries(parameters).filter(([, value]) => value !== undefined && value !== null)
  const pairs = known.map(([name, value]) => `${name}=${String(value).replace(/[&# ]/g, encodeURIComponent)}`)
  return `${dEnv.ROOT_H5_URL}/#/pages/cashier/index?${pairs.join('&')}`
}

/** What is paid, and the order from which the cashier can be opened again. */
export type Purpose = Partial<Pick<BegunPayment, 'about' | 'order'>>

export const cashier = definePageApi<{ params: CashierParams; purpose: Purpose }>('/pages/rootcenterbiz/pay-webview/index')

/** Opens the platform's cashier. It closes once the payment is complete, and stores the result. */
export const openCashier = (params: CashierParams, purpose: Purpose = {}) => cashier.open({ params, purpose })
