import type { ElementConfig, SavedFormRecord } from '../../src/components/kolt-form/types'
import type { PaymentInfo } from '../../src/http/groups/qfPay'
import { stock } from '../apps/stock'
import { findFile, sendFile } from '../files'
import { findForm, mayRun } from '../forms/catalogue'
import { mapInstance, type Field, type FormRecord } from '../forms/fields'
import type { Form } from '../forms/form'
import { fieldsOf, recordsOf } from '../forms/records'
import { ensureFound, refuse, type Handlers, type HandlersFor, type Call, type PublicCall } from '../core'
import { shorten } from '../links'
import { asPaymentInfo, createPayment, type Payment } from '../payments'

/** The form with this id; the caller must be allowed to view its records. */
function formOf(call: Call, id: string | undefined): Form {
  const form = findForm(call, (it) => it.id === id)
  const isOpen = Object.values(form.functions).some((fn) => ['List', 'Show'].includes(fn.kind) && mayRun(call, form, fn))
  return isOpen ? form : refuse('您没有查看该表单的权限')
}
const recordOf = (call: Call, form: Form, id: string | undefined): FormRecord =>
  ensureFound(
    recordsOf(call, form).find((record) => record.id === id),
    '数据不存在',
  )
function pluginOf(form: Form, un: string | undefined): ElementConfig {
  const plugin = ensureFound(
    fieldsOf(form.fields).find((field) => field.un === un),
    '控件不存在',
  )
  return plugin.config(form.key)
}

/** The payment for a record; undefined without an amount. */
function paymentOf(call: Call, formId: string | undefined, dataId: string | undefined): Payment | undefined {
  const form = formOf(call, formId)
  const record = recordOf(call, form, dataId)
  const { id, values } = record
  const { amountField } = JSON.parse(pluginOf(form, call.fields.uniqueName).paymentConfig)
  const amount = Number(values[amountField]?.sv) || 0
  const order = { id, title: form.title, amount, onPaid: () => form.onPaid?.(record) }
  return amount > 0 ? createPayment(call.world, order, form.isPaid?.(record)) : undefined
}

/** The texts on the front and back of the sample documents. */
const documents: Record<string, [front: Record<string, string>, back: Record<string, string>]> = {
  身份证: [
    { 姓名: '李敏', 公民身份号码: '320502198806125023', 住址: '江苏省苏州市姑苏区平江路 18 号' },
    { 签发机关: '苏州市公安局姑苏分局', 失效日期: '2038-06-12' },
  ],
  驾驶证: [{ 姓名: '魏国强', 证号: '320502198501013017', 准驾车型: 'B2', 失效日期: '2031-01-20' }, { 档案编号: '320500123456' }],
  行驶证: [{ 号牌号码: '苏E8K26P', 所有人: '苏州澄湖精密机械有限公司', 车辆类型: '轻型厢式货车' }, { 核定载质量: '1495kg' }],
  车牌: [{ 号牌号码: '苏E8K26P' }, {}],
}

export const publicHandlers = {
  'GET /space/previewFormViewFile/{0}': ({ world, path: [id] }) => sendFile(findFile(world, id!)),
} satisfies Handlers<PublicCall>

export default {
  'GET /plugin/payment/{0}/to_pay/info': (call) => {
    const payment = paymentOf(call, call.path[0], call.fields.id)
    if (!payment) return { code: 'noAmount', msg: '单据没有金额，无需支付' }
    return payment.state === 'Success' ? { code: 'completed', msg: '该单据已经支付过' } : { code: 'noneToPay', msg: '' }
  },
  /** A link for a QR code, with which anyone can pay without a login. */
  'GET /plugin/payment/shorturl': (call) => {
    const { url = '', formId, dataId } = call.fields
    const payment = paymentOf(call, formId, dataId) ?? refuse('单据没有金额，无需支付')
    return shorten(call.world, `${url}&sign=${encodeURIComponent(asPaymentInfo(payment).sign)}`)
  },
  'GET /plugin/qf_payment/{0}/{1}/qf_runtime_info': (call): Partial<PaymentInfo> => {
    const payment = paymentOf(call, call.path[0], call.path[1])
    return payment ? asPaymentInfo(payment) : { payable: false }
  },

  'GET /barcode/getContent': (call) => {
    const form = formOf(call, call.fields.formId)
    const number: Field | undefined = fieldsOf(form.fields).find(({ elementName }) => elementName === 'auto_number')
    return (call.fields.dataIds ?? '').split(',').map((id) => recordOf(call, form, id).values[number?.un ?? '']?.rv ?? id)
  },

  'POST /ocr/recognitionImg': (call) => {
    const { ocrType = '', spaceId = '', uniqueName, side, formId } = call.fields
    const file = ensureFound(findFile(call.world, spaceId), '图片不存在')
    // Simulates an unreadable photo.
    if (file.name.includes('模糊')) refuse('图片不清晰，请重新拍摄')
    const read = ensureFound(documents[ocrType], '不支持的证件类型')[side === 'false' ? 1 : 0]
    const fills: Record<string, string> = pluginOf(formOf(call, formId), uniqueName).fills
    return Object.entries(fills).flatMap(([name, un]) => (read[name] ? [{ un, sv: read[name], rv: read[name] }] : []))
  },

  /** Refuses a scanned code that isn't in stock. */
  'POST /pda/checkFieldFormula': (call) => {
    const { fieldName = '', formData = '{}' } = call.fields
    const { formElements = [] }: Partial<SavedFormRecord> = JSON.parse(formData)
    const [own, child] = fieldName.split('.')
    const value = formElements.find(({ un }) => un === own)
    const [row] = value?.rv?.insertDatas ?? []
    const code = child ? row?.formElements.find(({ un }: { un: string }) => un === child)?.sv : (value as { sv?: unknown })?.sv
    const isKnown = recordsOf(call, stock).some(({ values }) => values[stock.field('code').un]?.sv === code)
    if (!isKnown) refuse(`条码 ${code} 不在库存中`)
  },

  'GET /bizs/run/getMapInstance': () => ({ gdmap_instance: mapInstance }),
  /** The fields of a form that have the requested type. */
  'GET /form/{0}/form_elements': (call) => {
    const form = formOf(call, call.path[0])
    return Object.fromEntries(
      fieldsOf(form.fields)
        .filter(({ elementName }) => elementName === call.fields.elementNames)
        .map(({ un, title }) => [un, title]),
    )
  },
} satisfies HandlersFor<'form'> & HandlersFor<'org'> & HandlersFor<'others'>
