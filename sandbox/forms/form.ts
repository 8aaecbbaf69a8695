import type { PageRouter } from '../../src/http/groups/form'
import type { SampleMenu } from '../apps'
import type { Call } from '../core'
import type { Role } from '../records'
import { picture } from '../pictures'
import type { Field, Fields, Tenant, FormRecord } from './fields'

type TopFieldName<F extends Fields> = keyof F & string
/** A field by its name in the sample data; one of a sub-form as "lines.price". */
export type FieldName<F extends Fields> = {
  [K in TopFieldName<F>]: F[K] extends { fields: infer Rows } ? K | `${K}.${keyof Rows & string}` : K
}[TopFieldName<F>]
/** The initial values of a record in the sample data. */
export type Sample<F extends Fields> = { [K in keyof F]?: F[K] extends Field<infer V> ? V : never }

export type Kind =
  | 'List'
  | 'Show'
  | 'Create'
  | 'Update'
  | 'Copy'
  | 'Delete'
  | 'BatchDelete'
  | 'BatchUpdate'
  | 'Penetrate'
  | 'Quote'
  // Starts a flow on a record.
  | 'UpOrDelForBpm'
  // For flows: viewing and filling in a step; starting, handling, viewing and revoking an affair.
  | 'Read'
  | 'Fill'
  | 'Start'
  | 'Handle'
  | 'Follow'
  | 'Revoke'

/** An action on the records of a form. */
export interface FormFunction {
  id: string
  kind: Kind
  name: string
  only?: Role
  /** Edits only these fields. */
  fields?: string[]
  hides?: string[]
  page?: PageRouter
  /** Shown when the page opens. */
  notice?: string
  /** Shows the record as a document. */
  isDocument?: boolean
  /** Shown on a separate page after saving. */
  successText?: (read: RecordReader) => string
  /** Sets these values directly from the list, without a page. */
  sets?: (call: Call) => Record<string, unknown>
  /** The field that stores the user's location when the function runs. */
  locationField?: string
  next?: Next
  /** The function that starts the flow. */
  starts?: string
  quote?: Quote
  drill?: Link
}

/** Records of `to` whose field `match` equals the displayed value of the field `at`. */
export interface Link {
  at: string
  to: Form
  match: string
}

/** The next step after saving: a function for the records linked to the saved one. */
export interface Next extends Link {
  /** The label of its button. */
  name: string
  run: string
}

/** Fills fields from records of another form. */
export interface Quote {
  /** The field for which the quote runs. */
  at: string
  source: Form
  /** Field of this form → field of the source. */
  fieldMap: Record<string, string>
  /** "auto" runs automatically, "fuzzy" also suggests texts; in "page" and "cards" the user selects records. */
  mode: 'auto' | 'fuzzy' | 'page' | 'cards'
  /** What can be selected: one record, several, or one with all its rows. */
  selectable?: 'one' | 'several' | 'whole'
  tile?: Tile
  /** Fields whose change reloads the cards. */
  reloadTriggers?: string[]
}

/** Reads a record by the names of its fields. */
export interface RecordReader {
  text: (name: string) => string
  number: (name: string) => number
  rows: (name: string) => RecordReader[]
}

/** The fields that a card shows: picture, if it has one, title, two lines, detail, tags. */
export type Tile<Name extends string = string> = [Name | '', Name, Name, Name, Name, Name[]]

export interface Tab<Name extends string = string> {
  name: string
  /** Cards with pictures; without it a plain list. */
  tile?: Tile<Name>
  condition?: (read: RecordReader) => boolean
  /** The functions and search fields of the list that the tab offers; all if missing. */
  functions?: string[]
  search?: Name[]
}

interface FormOptions<F extends Fields> {
  /** The id of its app. */
  biz: string
  icon: string
  functions: Record<string, Omit<FormFunction, 'id'>>
  columns: FieldName<F>[]
  search?: FieldName<F>[]
  tabs?: Tab<TopFieldName<F>>[]
  /** The field in which a scanned code is looked up. */
  scanField?: TopFieldName<F>
  /** The function that a scanned code runs; if missing, the record is shown. */
  scanFunction?: string
  /** Forms and other menus that the list recommends. */
  recommends?: () => (Form | { biz: string; menu: SampleMenu })[]
  extra?: Record<string, boolean>
  /** Fixed ids for opening the list, if other code relies on them. */
  listIds?: { pageId: string; menuId: string }
  /** Completes a record before its computed fields are calculated. */
  beforeSave?: (tenant: Tenant, record: FormRecord) => void
  /** True if a record was already paid before its payment was created, as in some samples. */
  isPaid?: (record: FormRecord) => boolean
  /** Called when a record has been paid. */
  onPaid?: (record: FormRecord) => void
  /** The reason why the record can't be saved. */
  forbids?: (read: RecordReader) => string | false | undefined
  /** Warnings that the user has to confirm. */
  warns?: (read: RecordReader) => (string | false)[]
  warnsDelete?: (read: RecordReader) => string | false
  samples: (tenant: Tenant) => Sample<F>[]
  /** A colleague who has locked a sample record; `row` counts from the newest. */
  lockedSample?: { name: string; row: number }
}

export interface Form<F extends Fields = any> extends FormOptions<F> {
  id: string
  title: string
  fields: F
  functions: Record<string, FormFunction>
  /** Ids for opening the form's list. */
  list: { bizId: string; pageId: string; menuId: string; functionId: string }
  /** A field's key: "inputbox1", in a sub-form "subform1.number2". */
  key: (name: FieldName<F>) => string
  field: (name: FieldName<F>) => Field
}

export function form<F extends Fields>(id: string, title: string, fields: F, options: FormOptions<F>): Form<F> {
  const counts: Record<string, number> = {}
  const assignUniqueNames = (list: Fields) => {
    for (const field of Object.values(list)) {
      const number = (counts[field.elementName] = (counts[field.elementName] ?? 0) + 1)
      field.un ||= `${field.elementName}${number}`
      if (field.fields) assignUniqueNames(field.fields)
    }
  }
  assignUniqueNames(fields)
  const find = (name: string): [Field, Field?] => {
    const [own = '', child] = name.split('.')
    const field = fields[own]
    const childField = child ? field?.fields?.[child] : undefined
    if (!field || (child && !childField)) throw new Error(`${title}: no field ${name}`)
    return [field, childField]
  }
  const key = (name: string) =>
    find(name)
      .map((field) => field?.un)
      .filter(Boolean)
      .join('.')
  const field = (name: string) => find(name).findLast(Boolean)!
  const functions = Object.fromEntries(Object.entries(options.functions).map(([name, fn]) => [name, { id: `${id}-${name}`, ...fn }]))
  const list = { bizId: options.biz, pageId: `${id}-page`, menuId: `${id}-menu`, functionId: `${id}-list`, ...options.listIds }
  return { id, title, fields, ...options, functions, list, key, field }
}

/** The menu that opens the list of a form. */
export const menuOf = ({ title, icon, list }: Form, more: Partial<SampleMenu> = {}): SampleMenu => ({
  id: list.menuId,
  name: title,
  icon: picture('logo', icon, title),
  opens: 'list',
  pageId: list.pageId,
  functionId: list.functionId,
  ...more,
})

/** Lets a field fill itself and others from records of another form. */
export function quote<F extends Fields, S extends Fields>(
  into: Form<F>,
  at: FieldName<F>,
  source: Form<S>,
  mode: Quote['mode'],
  fieldMap: { [K in FieldName<F>]?: FieldName<S> },
  more: { selectable?: Quote['selectable']; tile?: Tile<FieldName<S>>; reloadTriggers?: FieldName<F>[] } = {},
): void {
  add(into, 'Quote', `引用${source.title}`, { quote: { at, source, mode, fieldMap: fieldMap as Record<string, string>, ...more } })
}

/** Links a field to the records that its value refers to. */
export function drill<F extends Fields, T extends Fields>(from: Form<F>, at: FieldName<F>, to: Form<T>, match: FieldName<T>): void {
  add(from, 'Penetrate', `查看${to.title}`, { drill: { at, to, match } })
}

function add(to: Form, kind: Kind, name: string, more: Partial<FormFunction>): void {
  const id = `${to.id}-${kind.toLowerCase()}${Object.keys(to.functions).length}`
  to.functions[id] = { id, kind, name, ...more }
}
