import { definePageApi } from '@/shell/page-api'

export interface FormPayment {
  formId: string
  dataId: string
  uniqueName: string
  /** For "收款二维码", `url` is the complete address. */
  paymentType: string
  identityId: string
  sId: string
  prePage?: string
  url?: string
}

export const formPayment = definePageApi<FormPayment>('/pages/bcenterbiz/pay/index')

/** Identifies payments that have no `actionId`. */
export const getPaymentKey = ({ dataId, uniqueName }: Pick<FormPayment, 'dataId' | 'uniqueName'>) => `${dataId} ${uniqueName}`

/** Opens the platform's payment page for a payment field of a record. */
export const payForm = (payment: FormPayment) => formPayment.open(payment)
