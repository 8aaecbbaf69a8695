import type { PageRouter } from '../../src/http/groups/form'
import type { SampleMenu } from '../apps'
import type { Call } from '../core'
import type { Role } from '../records'
import { picture } from '../pictures'
import type { Field, Fields, Tenant, FormRecord } from './fields'

type Named<F extends Fields> = keyof F & string
/** A field by its name in the sample data; one of a sub-form as "lines.price". */
export type FieldName<F extends Fields> = {
  [K in Named<F>]: F[K] extends { fields: infer Rows } ? K | `${K}.${keyof Rows & string}` : K
}[Named<F>]
/** The values that a record starts with in the sample data. */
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
  // Of a flow: what its steps show and fill in, and starting, handling, following and revoking an affair.
  | 'Read'
  | 'Fill'
  | 'Start'
  | 'Handle'
  | 'Follow'
  | 'Revoke'

/** Something that people may do with the records of a form. */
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
  /** Shown on a page of its own after the save. */
  successText?: (read: RecordReader) => string
  /** Runs from the list without a page and sets these values. */
  sets?: (call: Call) => Record<string, unknown>
  /** The field that takes the place from which it was run. */
  locationField?: string
  next?: Next
  /** The function that starts the flow. */
  starts?: string
  quote?: Quote
  drill?: Link
}

/** Records of `to` whose field `match` has the shown value of the field `at`. */
export interface Link {
  at: string
  to: Form
  match: string
}

/** The step after a save: a function of the records that belong to the saved one. */
export interface Next extends Link {
  /** The label of its button. */
  name: string
  run: string
}

/** Takes values over from records of another form. */
export interface Quote {
  /** The field that quotes. */
  at: string
  source: Form
  /** Field of this form → field of the source. */
  take: Record<string, string>
  /** "auto" runs by itself, "fuzzy" after it has offered similar texts, "page" and "cards" let the user choose. */
  way: 'auto' | 'fuzzy' | 'page' | 'cards'
  /** What may be chosen: one record, several, or one with all its rows. */
  choose?: 'one' | 'several' | 'whole'
  tile?: Tile
  /** Fields whose change loads the cards anew. */
  follows?: string[]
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
  /** What it offers of the functions and the search fields of its list; all when missing. */
  functions?: string[]
  search?: Name[]
}

interface FormOptions<F extends Fields> {
  /** The id of its app. */
  biz: string
  icon: string
  functions: Record<string, Omit<FormFunction, 'id'>>
  /** The columns of the list. */
  columns: FieldName<F>[]
  search?: FieldName<F>[]
  tabs?: Tab<Named<F>>[]
  /** What a scanned code is looked up in. */
  scanField?: Named<F>
  /** What a scanned code runs; the record is shown when missing. */
  scanFunction?: string
  /** What the list recommends: other forms, and menus of other kinds. */
  recommends?: () => (Form | { biz: string; menu: SampleMenu })[]
  extra?: Record<string, boolean>
  /** What its list is opened with, where others rely on it. */
  opens?: { pageId: string; menuId: string }
  /** Has the last word on a record before it is stored. */
  beforeSave?: (tenant: Tenant, record: FormRecord) => void
  /** The money for a sample was there before anybody asked. */
  isPaid?: (record: FormRecord) => boolean
  /** Runs when the money for a record is there. */
  onPaid?: (record: FormRecord) => void
  /** Refuses a save. */
  forbids?: (read: RecordReader) => string | false | undefined
  /** The user has to confirm these. */
  warns?: (read: RecordReader) => (string | false)[]
  warnsDelete?: (read: RecordReader) => string | false
  samples: (tenant: Tenant) => Sample<F>[]
  /** A colleague who edits one of them, counted from the newest. */
  lockedSample?: { name: string; row: number }
}

export interface Form<F extends Fields = any> extends FormOptions<F> {
  id: string
  title: string
  fields: F
  functions: Record<string, FormFunction>
  /** What its list is opened with. */
  list: { bizId: string; pageId: string; menuId: string; functionId: string }
  /** A field's key: "inputbox1", in a sub-form "subform1.number2". */
  key: (name: FieldName<F>) => string
  field: (name: FieldName<F>) => Field
}

export function form<F extends Fields>(id: string, title: string, fields: F, parts: FormOptions<F>): Form<F> {
  const counts: Record<string, number> = {}
  const nameAll = (list: Fields) => {
    for (const field of Object.values(list)) {
      const number = (counts[field.elementName] = (counts[field.elementName] ?? 0) + 1)
      field.un ||= `${field.elementName}${number}`
      if (field.fields) nameAll(field.fields)
    }
  }
  nameAll(fields)
  const find = (name: string): [Field, Field?] => {
    const [own = '', child] = name.split('.')
    const field = fields[own]
    const below = child ? field?.fields?.[child] : undefined
    if (!field || (child && !below)) throw new Error(`${title}: no field ${name}`)
    return [field, below]
  }
  const key = (name: string) =>
    find(name)
      .map((field) => field?.un)
      .filter(Boolean)
      .join('.')
  const field = (name: string) => find(name).findLast(Boolean)!
  const functions = Object.fromEntries(Object.entries(parts.functions).map(([name, fn]) => [name, { id: `${id}-${name}`, ...fn }]))
  const list = { bizId: parts.biz, pageId: `${id}-page`, menuId: `${id}-menu`, functionId: `${id}-list`, ...parts.opens }
  return { id, title, fields, ...parts, functions, list, key, field }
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
  way: Quote['way'],
  take: { [K in FieldName<F>]?: FieldName<S> },
  more: { choose?: Quote['choose']; tile?: Tile<FieldName<S>>; follows?: FieldName<F>[] } = {},
): void {
  add(into, 'Quote', `引用${source.title}`, { quote: { at, source, way, take: take as Record<string, string>, ...more } })
}

/** Leads from a field to the records behind it. */
export function drill<F extends Fields, T extends Fields>(from: Form<F>, at: FieldName<F>, to: Form<T>, match: FieldName<T>): void {
  add(from, 'Penetrate', `查看${to.title}`, { drill: { at, to, match } })
}

function add(to: Form, kind: Kind, name: string, more: Partial<FormFunction>): void {
  const id = `${to.id}-${kind.toLowerCase()}${Object.keys(to.functions).length}`
  to.functions[id] = { id, kind, name, ...more }
}
