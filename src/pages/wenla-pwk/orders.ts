/*
 * Reads stored reservations back from the platform. For a list, `findReservationIds` searches by
 * name and phone, and `readOrders` loads the whole records for the ids it is given. A single order
 * is opened as a form for showing instead, because the form also reveals the payment plugin. Both
 * ways look values up by their field name `un` and share `linesOf` for the goods.
 */
import { loadPaymentState, type PayableRecord } from '@/components/kolt-form/payment'
import type { FieldValue, FormDataRecord } from '@/components/kolt-form/types'
import { quiet } from '@/http/endpoints'
import { ApiError } from '@/http/envelope'
import type { ListReply } from '@/http/groups/form'
import { bizId, noRightError, openForm, pictureOf, type Functions } from './app'
import type { Contact } from './contacts'
import type { OrderedGood } from './goods'

/**
 * `id` is the number shown to the user, while `realId` identifies the record.
 */
export interface Order {
  id: string
  status: string
  realId: string
  goods: OrderedGood[]
}

/**
 * Fits a whole record as well as one line of its subform.
 */
interface Values {
  formElements: FieldValue[]
}
const valueOf = ({ formElements }: Values, un: string): FieldValue | undefined => formElements.find((value) => value.un === un)
const displayText = (record: Values, un: string): string => String(valueOf(record, un)?.rv ?? '')

/**
 * Stored lines lie in the subform's `selectDatas`; a record without them gives no goods. The id is
 * just the position, "0", "1" and so on, and doesn't match the ids in the catalogue.
 */
function linesOf(record: FormDataRecord): OrderedGood[] {
  const lines: FormDataRecord[] = valueOf(record, 'subform')?.rv?.selectDatas ?? []
  return lines.map((line, i) => ({
    id: String(i),
    img: pictureOf(valueOf(line, 'picture_upload')?.sv),
    name: displayText(line, 'inputbox'),
    price: Number(valueOf(line, 'number0')?.sv ?? 0),
    num: Number(valueOf(line, 'number')?.sv ?? 0),
  }))
}

/** The newest 50 reservations with this name and phone. Removes "|", which would start another search condition. */
export async function findReservationIds(
  { api }: HelperObject,
  { list }: Functions,
  ...person: [name: string, phone: string]
): Promise<string[]> {
  // Comes before the check of the input, so a missing right is reported even for an empty search.
  if (!list) throw noRightError()
  // A name that consists of "|" alone is empty after this, and the search ends without a request.
  const [name, phone] = person.map((text) => text.replaceAll('|', ''))
  if (!name || !phone) return []
  const equals = (value: string) => [`等于|${value}|STRING|并且`]
  // Searches `inputbox` and `cell_phone_number`, not the pair ending in 0 that `findOrder`
  // displays.
  const searchConditions = JSON.stringify({ inputbox: equals(name), cell_phone_number: equals(phone) })
  const query = { acture: 'getFormDataList', pageSize: 50, pageNum: 1, searchConditions, context: '' }
  const answer = await api.form.getFormData<ListReply | null>(query, [bizId, list], quiet)
  return (answer?.aaData ?? []).map(({ id }) => id)
}

/**
 * An empty list of ids is answered without a request, but a missing right throws even then. The
 * ids are sent as one text, such as "a1,b2".
 */
export async function readRecords({ api }: HelperObject, { read }: Functions, ids: string[]): Promise<FormDataRecord[]> {
  if (!read) throw noRightError()
  if (!ids.length) return []
  const query = { acture: 'queryData', formDataIds: ids.join() }
  const answer = await api.form.getFormData<{ formDatas?: FormDataRecord[] } | null>(query, [bizId, read], quiet)
  return answer?.formDatas ?? []
}

/**
 * Falls back to the field named `id` when the record itself carries none.
 */
export async function readOrders($d: HelperObject, functions: Functions, ids: string[]): Promise<Order[]> {
  const records = await readRecords($d, functions, ids)
  return records.map((record) => ({
    id: displayText(record, 'auto_number'),
    status: displayText(record, 'inputbox7'),
    realId: record.id ?? displayText(record, 'id'),
    goods: linesOf(record),
  }))
}

export interface OrderView {
  id: string
  pay: string
  mailId: string
  way: string
  contact: Contact
  goods: OrderedGood[]
  payment?: PayableRecord
  /** Undefined if the payment state is unknown. */
  isPaid?: boolean
}

/**
 * Throws if the record doesn't exist, but still returns the order if just its payment state can't
 * be loaded.
 */
export async function findOrder($d: HelperObject, functionId: string, dataId: string): Promise<OrderView> {
  const { list, stored, formId = '' } = await openForm($d, 'Show', functionId, dataId)
  if (!stored) throw new ApiError({ code: 404, msg: '数据不存在' })
  const text = (un: string) => displayText(stored, un)
  const way = text('pull_down1')
  // Decides which fields hold the address: region and street for a parcel, address and name of the
  // store for a pickup.
  const isMail = way === '邮寄'
  // A form without this plugin needs no payment, so `payment` stays undefined and the order counts
  // as paid.
  const plugin = list.find(({ elementName }) => elementName === 'payment_plugin')
  const payment = plugin && { formId, dataId, uniqueName: plugin.un, fromPage: 'outer_chain' }
  // The error is swallowed so that the order can still be shown. The state "completed" gives true
  // below, another code gives false, and a failed request gives undefined.
  const state = payment && (await loadPaymentState({ $d }, payment).catch(() => undefined))?.code
  return {
    id: text('auto_number'),
    pay: text('number'),
    mailId: text('inputbox11'),
    way,
    contact: {
      name: text('inputbox0'),
      phone: text('cell_phone_number0'),
      address: text(isMail ? 'inputbox18' : 'inputbox17'),
      fullAddress: text(isMail ? 'inputbox1' : 'pull_down'),
      recommender: text('inputbox16'),
    },
    goods: linesOf(stored),
    payment,
    isPaid: !payment || (state === undefined ? undefined : state === 'completed'),
  }
}
