import { definePageApi } from '@/shell/page-api'

export interface FormPayment {
  formId: string
  dataId: string
  uniqueName: string
  /** "收款二维码": `url` is the whole address. */
  paymentType: string
  identityId: string
  sId: string
  prePage?: string
  url?: string
}

export const formPayment = definePageApi<FormPayment>('/pages/bcenterbiz/pay/index')

/** By it a payment is known that has no `actionId`. */
export const getPaymentKey = ({ dataId, uniqueName }: Pick<FormPayment, 'dataId' | 'uniqueName'>) => `${dataId} ${uniqueName}`

/** The platform's pay page for a payment field of a record. */
export const payForm = (payment: FormPayment) => formPayment.open(payment)
