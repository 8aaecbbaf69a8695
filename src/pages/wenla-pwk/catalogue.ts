/*
 * Loads what the shop offers. `openShop` builds the form for a new reservation, then queries the
 * quotes behind its product and store fields and turns the rows into goods and stores. The form
 * has to come first, because a query takes its function id from the form and sends the form's
 * current values along.
 */
import { markRaw } from 'vue'
import type { FieldValue } from '@/components/kolt-form/types'
import { quiet } from '@/http/endpoints'
import type { PagedReply, QuoteRow } from '@/http/groups/form'
import { showError } from '@/utils/show-error'
import { bizId, noRightError, openForm, pictureOf, valuesOf, type Functions, type OpenForm } from './app'
import type { Good, Store } from './goods'

/**
 * `name` is the field's key in the form's quote mapping. A field without a quote gives an empty
 * list; otherwise its first quote is asked for one page of 30 rows.
 */
async function loadQuoteRows({ api }: HelperObject, form: OpenForm, name: string): Promise<QuoteRow[]> {
  const functionId = form.quoteDataMapping[name]?.quoteArr?.[0]?.functionId
  if (!functionId) return []
  // A key with "-" names a field inside a subform, so 'subform-pull_down' sends `chooseDataNos`
  // and 'pull_down' doesn't.
  const query = {
    acture: 'manualQuote',
    secondFilter: '',
    pageSize: 30,
    pageNum: 1,
    formDataJson: JSON.stringify(valuesOf(form, { mode: 'quote', subformDefaultData: true })),
    ...(name.includes('-') && { chooseDataNos: 0 }),
  }
  const answer = await api.form.quote.commonQuote<PagedReply<QuoteRow> | null>(query, [bizId, functionId], quiet)
  return answer?.aaData ?? []
}

/** The server sends `null` for a missing value, such as a picture. */
const toFieldValue = (un: string, value?: QuoteRow[string] | null): FieldValue => ({ un, sv: value?.sv ?? null, rv: value?.rv ?? null })

/**
 * The row's `number` is the price; it goes into the order line under the name `number0`. A row
 * without `number6` gets a maximum of 0 and so can't be reserved. The first row counts as the best
 * seller, so the server's order matters.
 */
export async function findGoods($d: HelperObject, form: OpenForm): Promise<Good[]> {
  const rows = await loadQuoteRows($d, form, 'subform-pull_down')
  return rows.map((row, i) => ({
    id: String(row.id?.sv),
    name: String(row.pull_down?.rv ?? ''),
    img: pictureOf(row.picture_upload?.sv),
    cells: [
      toFieldValue('pull_down', row.pull_down),
      toFieldValue('picture_upload', row.picture_upload),
      toFieldValue('number0', row.number),
    ],
    price: Number(row.number?.sv ?? 0),
    num: 0,
    max: Number(row.number6?.sv ?? 0),
    top1: i === 0,
  }))
}

/** Undefined if they can't be loaded: delivery by mail needs no store. */
export async function findStores($d: HelperObject, form: OpenForm): Promise<Store[] | undefined> {
  const rows = await loadQuoteRows($d, form, 'pull_down').catch(showError)
  return rows?.map((row) => ({
    id: row.pull_down?.sv,
    name: String(row.pull_down?.rv ?? ''),
    address: String(row.inputbox5?.rv ?? ''),
  }))
}

/**
 * An empty `stores` means there are none, while undefined means that loading them failed.
 */
export interface Shop {
  form: OpenForm
  goods: Good[]
  stores?: Store[]
}

/**
 * A failure to load the goods makes the whole call fail, unlike one for the stores, which
 * `findStores` catches.
 */
export async function openShop($d: HelperObject, { create }: Functions): Promise<Shop> {
  if (!create) throw noRightError()
  // `markRaw` keeps Vue from wrapping the large form in reactive proxies when the shop is put into
  // reactive state.
  const form = markRaw(await openForm($d, 'New', create))
  const [goods, stores] = await Promise.all([findGoods($d, form), findStores($d, form)])
  return { form, goods, stores }
}
