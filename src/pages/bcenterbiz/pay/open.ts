import { openWith } from '@/shell/opening'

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

/** The platform's pay page for a payment field of a record. */
export const payForm = (payment: FormPayment) => openWith('/pages/bcenterbiz/pay/index', { record: payment })
