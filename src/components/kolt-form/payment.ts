import type { ComponentCustomProperties } from 'vue'
import { platformSystemid } from '@/http/common'
import { quiet, background } from '@/http/endpoints'
import type { PaymentState } from '@/http/groups/form'
import { payForm, getPaymentKey } from '@/pages/bcenterbiz/pay/open'
import { toast } from '@/shell/notices'
import { ifUnchanged } from '@/submit/if-unchanged'
import type { Check } from '@/submit/submit-and-verify'
import { bus } from '@/shell/events'
import { begunPayments } from '@/utils/begun-payments'
import { payment, type TrackedPayment } from '@/utils/payment'
import { showError } from '@/utils/show-error'
import { parseJson } from './formUtils'
import type { RecordForm } from './b-form/record-form'
import type { FormModel } from './form-model'
import type { AnyElement } from './form-types'
import type { ElementConfig, FormDataRecord } from './types'

/** A saved record with a payment field. */
export interface PayableRecord {
  formId: string
  dataId: string
  uniqueName: string
  /** "flow" in the affair record page. */
  from?: string
  fromPage?: string
}

/** What the page shows for a payment field: the payment button, and the state of a payment that was started. */
export interface PayOffer extends Pick<TrackedPayment, 'state'> {
  isOffered: boolean
  /** Nothing can be paid now; a tap on the button shows why. */
  isRefused?: boolean
}
export const noOffer: PayOffer = { isOffered: false, state: '' }

/** The payment fields that share a button of the page, by name in the form's order; `undefined` until the platform has responded. */
export type PayOffers = Map<string, PayOffer | undefined>

/** The field that uses the button: the first one that is unpaid or has a pending payment. */
export function findPayingField(offers: PayOffers): string | undefined {
  const list = [...offers]
  const isDue = (offer?: PayOffer) => !offer || offer.state || (offer.isOffered && !offer.isRefused)
  const [un] = list.find(([, offer]) => isDue(offer)) ?? list.find(([, offer]) => offer?.isOffered) ?? []
  return un
}

/** Updates the offer of a field, and returns the one that the page shows. */
export function updateOffer(offers: PayOffers, un: string, offer: PayOffer): PayOffer {
  offers.set(un, offer)
  return offers.get(findPayingField(offers) ?? '') ?? noOffer
}

/**
 * False if the function allows editing the record, even where it is read-only. A hidden payment field counts only if no similar one is
 * visible.
 */
export function offersPayment({ extParam: { isEdit, realIsEdit = isEdit }, list }: FormModel, item: AnyElement): boolean {
  const isSimilarVisible = ({ elementName, elementConfig, funcInfo }: AnyElement) =>
    funcInfo.canShow && elementName === item.elementName && elementConfig.type === item.elementConfig.type
  return realIsEdit === 'Show' && (item.funcInfo.canShow || !list.some(isSimilarVisible))
}

type Payer = Pick<ComponentCustomProperties, '$d' | '$page' | 'vJWT' | 'vUserInfo' | 'vJSESSIONID'>

export const loadPaymentState = (
  { $d }: Pick<Payer, '$d'>,
  { formId, dataId, uniqueName }: PayableRecord,
  options = quiet,
): Promise<PaymentState> => $d.api.form.payInfo({ uniqueName, id: dataId }, [formId], options)

/** Tracks a payment that was started on the payment page; without a record there is nothing to pay. */
export function trackRecordPayment(payer: Payer, record: () => PayableRecord | undefined, refresh: () => Promise<unknown>): TrackedPayment {
  const getKey = () => {
    const it = record()
    return it ? getPaymentKey(it) : ''
  }
  const isPaid = async () => (await loadPaymentState(payer, record()!, background)).code === 'completed'
  return payment.track(payer, getKey, refresh, { isPaid })
}

/**
 * If a payment was started here, adds a hint to a refusal for lack of payment: the record may not include it yet. The refusal stays,
 * because another amount may be due.
 */
export function addPaymentHint(payer: Pick<Payer, 'vJWT' | 'vUserInfo'>, dataId: string | undefined, refusal: string): string {
  if (!dataId || !/(未|没有|待)(支付|付款)/.test(refusal)) return refusal
  const isStarted = begunPayments(payer)
    .all()
    .some(({ about }) => about.startsWith(getPaymentKey({ dataId, uniqueName: '' })))
  return isStarted ? `${refusal}\n如已付款，单据可能还在更新，请稍后再提交` : refusal
}

/** The platform charges the saved amount: it must still be the one that the user saw. */
export function chargeOf({ record, view }: RecordForm, { paymentConfig }: ElementConfig) {
  const { amountField } = parseJson<{ amountField?: string }>(paymentConfig, {})
  const getAmount = ({ formElements = [] }: Partial<FormDataRecord> = {}): string | undefined =>
    formElements.find(({ un }) => un === amountField)?.sv
  const amount = getAmount(record)
  const check = ifUnchanged({
    expected: amount,
    read: async () => getAmount(await view.readStored!()),
    show: () => void bus.emit('refreshFormDetail'),
    message: '单据金额已有变化，请核对后再支付',
  })
  return { amount, check }
}

async function payerOf({ $d, vUserInfo }: Payer, { fromPage }: PayableRecord): Promise<string | undefined> {
  if (fromPage !== 'outer_chain') return vUserInfo.attributes?.mainIdentityId
  const account = await $d.api.org.authinfo({ systemid: platformSystemid }, [], quiet)
  return account.attributes?.mainIdentityId
}

/** Opens the payment page, unless nothing is payable; returns whether the record was paid before. */
export async function payRecord(payer: Payer, record: PayableRecord, check?: Check): Promise<boolean> {
  try {
    const { code, msg } = await loadPaymentState(payer, record)
    if (code !== 'noneToPay') {
      toast(code === 'completed' ? '该单据已经支付过。' : msg)
      return code === 'completed'
    }
    await check?.(record)
    const identityId = await payerOf(payer, record)
    if (!identityId) toast('人员信息获取失败')
    else {
      const { formId, dataId, uniqueName, from } = record
      const prePage = from === 'flow' ? 'bpm-process' : 'form-page'
      await payForm({ formId, dataId, uniqueName, paymentType: 'Receive', identityId, prePage, sId: payer.vJSESSIONID ?? '' })
    }
  } catch (failure) {
    showError(failure)
  }
  return false
}
