/*
 * Covers the shop's dealings with its platform app, from the offer to the stored order.
 * `findFunctions` comes first, since its ids open the forms and lists. `openShop` returns the
 * creation form with goods and stores; `chosenValues` turns a selection into field values, and
 * `completed` lays them over that same form's defaults to give a full record. `contactChange`
 * builds a small update, while `findOrders` and `findOrder` read records back. Names such as
 * `inputbox16` tie writing and reading together, so a change to one side needs the same on the
 * other.
 */
import { markRaw } from 'vue'
import { buildForm, type BuiltForm } from '@/components/kolt-form/build'
import { collectForm, collectSubform, defaultRow, type CollectOptions } from '@/components/kolt-form/collected-values'
import { getFuncActionTypeHandlerName } from '@/components/kolt-form/formUtils'
import { initFunctionData } from '@/components/kolt-form/rights'
import type { ExtParam, FieldValue, FormDataRecord, FormElementRecord, FunctionRecord, SavedFormRecord } from '@/components/kolt-form/types'
import { platform } from '@/http/common'
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import { CallError } from '@/http/envelope'
import type { ListReply, PagedReply, QuoteRow, RecordLoadReply } from '@/http/groups/form'
import type { Contact } from './contacts'
import type { Good, OrderedGood, Store, Way } from './goods'

/** The shop's records lie in one app of the platform. */
const app = { bizId: '6204b50edd10bc703b005e65', pageId: '6268ffc84e6c06614af75648', menuId: '6268ffc84e6c06614af7564a' }
export const { bizId } = app

/** What the app can do, by the ids of its functions. */
export interface Functions {
  create?: string
  list?: string
  show?: string
  /** Reads whole records. */
  read?: string
  /** Changes the contact. */
  change?: string
}

/**
 * Compared with the whole handler name first, so this handler is filed under `read` regardless of
 * the action type in its name.
 */
const batchRead = 'BizFunction-form-BizFormDataBatchUpdateFunctionHandlerImpl'
/**
 * The keys are action types taken from handler names. A function with a type that isn't listed
 * gets no role and is skipped.
 */
const roles: Record<string, keyof Functions> = { New: 'create', List: 'list', Show: 'show', Update: 'change' }

/**
 * Asks for the functions that the user owns on the shop's page. A role that isn't found stays
 * undefined, which `openShop` and `findRecords` check before they send a request with it. If a
 * role occurs twice, the later function replaces the earlier one.
 */
export async function findFunctions({ api }: HelperObject): Promise<Functions> {
  const owned = await api.form.getFormFunctionsOwnedByUser<FunctionRecord[]>({ menuId: app.menuId }, [bizId, app.pageId], quiet)
  const found: Functions = {}
  for (const { id, handlerName } of owned) {
    const role = handlerName === batchRead ? 'read' : roles[getFuncActionTypeHandlerName(handlerName)]
    if (role) found[role] = id
  }
  return found
}

/**
 * `stored` is undefined if the server sent no record. `formId` comes from that record, and
 * `findOrder` passes it on for the payment.
 */
export interface OpenForm extends BuiltForm {
  stored?: FormDataRecord
  formId?: string
}

/**
 * The mode that is passed to `openForm` as `isEdit` selects the command, so a further mode needs
 * an entry here.
 */
const commands = {
  New: 'dataCreateFunctionShowFormDef',
  Update: 'dataUpdateFunctionShowFormDef',
  Show: 'dataShowFunctionFormDef',
}

/** A form of the app without a screen. */
export async function openForm(
  { api }: HelperObject,
  isEdit: ExtParam['isEdit'],
  functionId: string,
  dataId?: string,
  how: ApiCallOptions = quiet,
): Promise<OpenForm> {
  // The two requests don't depend on each other and run together. If one of them fails, the call
  // fails and no form is built.
  const [{ formDefinition, formData, defaultFormData }, fn] = await Promise.all([
    api.form.getFormData<RecordLoadReply>({ acture: commands[isEdit], dataId }, [bizId, functionId], how),
    api.form.getFormFunctionData({}, [bizId, functionId], how),
  ])
  // The quotes are found by the function's resource id, so they can't be requested along with the
  // function itself. Just a new record asks for them; forms for changing or showing one are built
  // with an empty list.
  const hasQuotes = isEdit === 'New' && fn.resourceId
  const quotes = hasQuotes ? await api.form.getFormQuoteData({}, [bizId, fn.resourceId!], quiet) : []
  // The server's null becomes undefined, which marks a missing record in `OpenForm`.
  const stored = formData ?? undefined
  const extParam: ExtParam = { isEdit, bizId, functionId, dataId, formId: stored?.formId, fromPage: 'outer_chain', systemid: platform }
  const fileUrl = (id: string) => api.others.space([id], 'getUrl')
  const built = buildForm({
    definition: formDefinition,
    defaults: defaultFormData,
    stored,
    rights: initFunctionData(fn, extParam),
    extParam,
    quotes,
    fileUrl,
  })
  return { ...built, stored, formId: stored?.formId }
}

/**
 * Collects the values as they stand in the form. The callback adds the rows of a subform from its
 * `rowCache`, with no rows if there is no cache. The version of the stored record goes along; for
 * a new one it is undefined.
 */
function valuesOf({ list, stored }: OpenForm, options: CollectOptions): SavedFormRecord {
  return collectForm(list, options, stored?.version, (item) => collectSubform(item, item.rowCache ?? [], [], options))
}

/**
 * The value may list several file ids: "a1,b2" gives the address of a1 as a thumbnail. Without an
 * id the result is an empty text and no address is built.
 */
const pictureOf = ({ api }: HelperObject, id: unknown): string =>
  id ? `${api.others.space([String(id).split(',')[0]], 'getUrl')}?imageShowType=thumb` : ''

/**
 * Runs the first quote of the field with this key and returns one page of 30 rows at the most
 * asked for. A field without a quote gives an empty list without a request. The form's values are
 * sent along as JSON, so the form must already be built.
 */
async function quote({ api }: HelperObject, form: OpenForm, name: string): Promise<QuoteRow[]> {
  const functionId = form.quoteDataMapping[name]?.quoteArr?.[0]?.functionId
  if (!functionId) return []
  // The "-" marks a field inside a subform: 'subform-pull_down' adds `chooseDataNos` to the query,
  // while 'pull_down' leaves it out.
  const query = {
    acture: 'manualQuote',
    secondFilter: '',
    pageSize: 30,
    pageNum: 1,
    formDataJson: JSON.stringify(valuesOf(form, { mode: 'quote', subformDefaultData: true })),
    ...(name.includes('-') && { chooseDataNos: 0 }),
  }
  const { aaData } = await api.form.quote.commonQuote<PagedReply<QuoteRow>>(query, [bizId, functionId], quiet)
  return aaData
}

const cell = (un: string, { sv, rv }: QuoteRow[string] = { sv: null, rv: null }): FieldValue => ({ un, sv, rv })

/**
 * `cells` keeps the values that `chosenValues` later copies into the order line, where the row's
 * `number` goes by the name `number0`. The same number is the price. Without a `number6`, the
 * maximum is 0. `top1` follows from the position, so the rows must stay in the server's order.
 */
async function findGoods($d: HelperObject, form: OpenForm): Promise<Good[]> {
  const rows = await quote($d, form, 'subform-pull_down')
  return rows.map((row, i) => ({
    id: String(row.id?.sv),
    name: String(row.pull_down?.rv ?? ''),
    img: pictureOf($d, row.picture_upload?.sv),
    cells: [cell('pull_down', row.pull_down), cell('picture_upload', row.picture_upload), cell('number0', row.number)],
    price: Number(row.number?.sv ?? 0),
    num: 0,
    max: Number(row.number6?.sv ?? 0),
    top1: i === 0,
  }))
}

/**
 * Keeps the stored value as id and the displayed one as name, because `chosenValues` needs both to
 * fill the store field again.
 */
async function findStores($d: HelperObject, form: OpenForm): Promise<Store[]> {
  const rows = await quote($d, form, 'pull_down')
  return rows.map((row) => ({
    id: row.pull_down?.sv,
    name: String(row.pull_down?.rv ?? ''),
    address: String(row.inputbox5?.rv ?? ''),
  }))
}

/**
 * The form travels with the offer, because `completed` needs it for the defaults of the record to
 * save.
 */
export interface Shop {
  form: OpenForm
  goods: Good[]
  stores: Store[]
}

/**
 * Throws before a request is sent if the user may not create records. A failure in loading either
 * the goods or the stores makes the whole call fail.
 */
export async function openShop($d: HelperObject, { create }: Functions): Promise<Shop> {
  if (!create) throw new CallError({ code: 403, msg: '没有权限' })
  // `markRaw` keeps Vue from making the form and its many elements reactive. The form must be
  // ready before the next step, which takes the quotes from it.
  const form = markRaw(await openForm($d, 'New', create))
  const [goods, stores] = await Promise.all([findGoods($d, form), findStores($d, form)])
  return { form, goods, stores }
}

/**
 * For fields whose stored value `sv` and displayed value `rv` are equal, such as names and
 * quantities. Choices differ in the two and are written out, as the delivery method is with "2"
 * and 邮寄.
 */
const same = (un: string, value: unknown): FieldValue => ({ un, sv: value, rv: value })

/** The region and the street belong to parcels only. */
const contactValues = (contact: Contact, isMail: boolean): FieldValue[] => [
  same('inputbox0', contact.name),
  same('cell_phone_number0', contact.phone),
  ...(isMail ? [same('inputbox1', contact.fullAddress), same('inputbox18', contact.address)] : []),
  same('inputbox', contact.name),
  same('cell_phone_number', contact.phone),
  same('inputbox16', contact.recommender),
]

/**
 * Each of `goods` becomes an order line, even with a quantity of 0, so the caller has to pass just
 * the chosen ones. The store is written whenever it is given, whatever the delivery method.
 */
export interface Reservation {
  goods: Good[]
  store?: Store
  way: Way
  contact: Contact
}

/** What somebody has chosen and entered, as values of the form. */
export function chosenValues({ goods, store, way, contact }: Reservation): SavedFormRecord {
  // Rows count from 1. The second product with a quantity of 3 gives `row_no` with the stored text
  // {"rowNo":2} and the displayed 2, then its copied cells, then `number` with 3.
  const lines = goods.map(({ cells, num }, i) => ({
    formElements: [{ un: 'row_no', sv: JSON.stringify({ rowNo: i + 1 }), rv: i + 1 }, ...cells, same('number', num)],
  }))
  // Decides the code of the delivery method, "2" for a parcel and "1" otherwise, and whether
  // region and street are included.
  const isMail = way === '邮寄'
  // The lines are new, so they go into `insertDatas` and the other lists stay empty. The result is
  // partial: it lacks the form's other fields and is meant to be laid over them by `completed`.
  return {
    formElements: [
      { un: 'pull_down1', sv: isMail ? '2' : '1', rv: way },
      ...(store ? [{ un: 'pull_down', sv: store.id, rv: store.name }, same('inputbox17', store.address)] : []),
      ...contactValues(contact, isMail),
      { un: 'subform', rv: { insertDatas: lines, updateDatas: [], deleteDatas: [], selectDatas: [] } },
    ],
    version: null,
    hasQfPaymentPlugin: false,
  }
}

/**
 * Keeps the order and length of `all` and replaces an entry by the one in `own` with the same
 * `un`. A value in `own` without a counterpart is dropped: fields a and b overlaid with b and c
 * give a and the new b.
 */
const overlay = <V extends { un: string }>(all: V[], own: V[]): V[] => all.map((value) => own.find(({ un }) => un === value.un) ?? value)

/** The whole form with the chosen values in it; whatever else it has keeps its start. */
export function completed(form: OpenForm, chosen: SavedFormRecord): SavedFormRecord {
  // Takes the defaults from the creation form, so the form has to be one opened with "New", as in
  // `openShop`.
  const record = valuesOf(form, { mode: 'New' })
  // The default cells of an empty order line. The cast relies on the form having a field named
  // `subform`.
  const start = defaultRow(form.list.find(({ un }) => un === 'subform') as FormElementRecord)
  // Overlays twice: first the fields of the form, then the cells of the order lines. The first
  // pass replaces the subform as a whole, so without the second its lines would lack the cells
  // that the product doesn't supply.
  const formElements = overlay(record.formElements, chosen.formElements).map((value) => {
    if (value.un !== 'subform') return value
    // A cell of the line, such as `row_no`, gets into the record just if the default line has a
    // cell with that name.
    const insertDatas = value.rv.insertDatas.map((line: { formElements: FieldValue[] }) => ({
      formElements: overlay(start, line.formElements),
    }))
    return { ...value, rv: { ...value.rv, insertDatas } }
  })
  return { ...record, formElements }
}

/**
 * Expects a form opened with "Update" for the stored record, whose version goes into the result.
 * For a pickup the region and street are left out of the change.
 */
export function contactChange(form: OpenForm, contact: Contact, isMail: boolean): SavedFormRecord {
  const record = valuesOf(form, { mode: 'Update', onlyChanged: true })
  // Keeps just the element that identifies the record and adds the contact afterwards, so goods
  // and delivery method aren't part of the update.
  const formElements = record.formElements.filter(({ un }) => un === 'id')
  return { ...record, formElements: [...formElements, ...contactValues(contact, isMail)] }
}

/**
 * `id` is the order number for display, and `realId` is the id of the record itself.
 */
export interface Order {
  id: string
  status: string
  realId: string
  goods: OrderedGood[]
}

/**
 * Takes the displayed value of the first field with this name. A missing field or value gives an
 * empty text, so callers need no check of their own.
 */
const shown = ({ formElements }: { formElements: FieldValue[] }, un: string): string =>
  String(formElements.find((value) => value.un === un)?.rv ?? '')

/**
 * The id is the line's position, from "0" on, and so is unique within one order but unrelated to
 * the product. A missing price or quantity reads as an empty text and becomes 0.
 */
function linesOf($d: HelperObject, record: FormDataRecord): OrderedGood[] {
  // Stored lines are found in `selectDatas`, whereas new ones are sent in `insertDatas`. A record
  // without a subform gives no lines.
  const lines: FormDataRecord[] = record.formElements.find(({ un }) => un === 'subform')?.rv?.selectDatas ?? []
  return lines.map((line, i) => ({
    id: String(i),
    img: pictureOf($d, line.formElements.find(({ un }) => un === 'picture_upload')?.sv),
    name: shown(line, 'inputbox'),
    price: Number(shown(line, 'number0')),
    num: Number(shown(line, 'number')),
  }))
}

/** A "|" would begin a condition of its own. */
const equals = (value: string) => [`等于|${value.replaceAll('|', '')}|STRING|并且`]

/** The newest 50 whole records that somebody has reserved. */
export async function findRecords(
  { api }: HelperObject,
  { list, read }: Functions,
  name: string,
  phone: string,
): Promise<FormDataRecord[]> {
  // Needs both functions, one to search and one to read. Without either, the result is empty, the
  // same as when nothing was found.
  if (!list || !read) return []
  // Searches the fields `inputbox` and `cell_phone_number`. `contactValues` fills them together
  // with the pair ending in 0, so a changed contact is found under its new name and phone.
  const searchConditions = JSON.stringify({ inputbox: equals(name), cell_phone_number: equals(phone) })
  const query = { acture: 'getFormDataList', pageSize: 50, pageNum: 1, searchConditions, context: '' }
  const { aaData } = await api.form.getFormData<ListReply>(query, [bizId, list], quiet)
  // Ends here without hits, since the next request would have no ids to read.
  if (!aaData.length) return []
  const formDataIds = aaData.map(({ id }) => id).join()
  // The search result serves just for its ids; the whole records, with the lines that `linesOf`
  // needs, come from this second request.
  const { formDatas } = await api.form.getFormData<{ formDatas: FormDataRecord[] }>(
    { acture: 'queryData', formDataIds },
    [bizId, read],
    quiet,
  )
  return formDatas
}

/**
 * Keeps the order in which the records arrive. If a record carries no id of its own, the field
 * named `id` takes its place.
 */
export async function findOrders($d: HelperObject, functions: Functions, name: string, phone: string): Promise<Order[]> {
  const records = await findRecords($d, functions, name, phone)
  return records.map((record) => ({
    id: shown(record, 'auto_number'),
    status: shown(record, 'inputbox7'),
    realId: record.id ?? shown(record, 'id'),
    goods: linesOf($d, record),
  }))
}

/**
 * `pay` is the displayed text, not a number to calculate with. `payment` is undefined if the form
 * has no payment plugin.
 */
export interface OrderView {
  id: string
  pay: string
  mailId: string
  way: string
  contact: Contact
  goods: OrderedGood[]
  /** What a payment needs. */
  payment?: { formId: string; dataId: string; uniqueName: string; fromPage: string }
}

/**
 * Opens the record as a form rather than reading it in a batch, because the payment plugin is
 * found among the form's elements, not among the stored values.
 */
export async function findOrder($d: HelperObject, functionId: string, dataId: string): Promise<OrderView> {
  const { list, stored, formId = '' } = await openForm($d, 'Show', functionId, dataId)
  // The form can be built without a record, so a missing one has to be detected here.
  if (!stored) throw new CallError({ code: 404, msg: '数据不存在' })
  const text = (un: string) => shown(stored, un)
  const way = text('pull_down1')
  // Compares the displayed text that `chosenValues` wrote. It selects the pair of address fields:
  // `inputbox18` and `inputbox1` for a parcel, `inputbox17` and the store's name in `pull_down`
  // for a pickup.
  const isMail = way === '邮寄'
  const payment = list.find(({ elementName }) => elementName === 'payment_plugin')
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
    goods: linesOf($d, stored),
    payment: payment && { formId, dataId, uniqueName: payment.un, fromPage: 'outer_chain' },
  }
}
