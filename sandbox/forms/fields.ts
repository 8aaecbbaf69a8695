import dayjs from 'dayjs'
import type { ElementConfig } from '../../src/components/kolt-form/types'
import type { EnumNode } from '../../src/http/groups/form'
import type { Call, World } from '../core'
import { people } from '../people'
import type { Role } from '../records'

export interface Value {
  sv: unknown
  rv: unknown
}
/** Values by unique name. */
export type Values = Record<string, Value>
export interface Row {
  /** Empty until it is stored. */
  id: string
  version: number
  values: Values
}
export interface FormRecord extends Row {
  created: string
  modified: string
  /** The rows of its sub-forms by their unique names. */
  rows: Record<string, Row[]>
}

/** The enterprise of a record: ids of people depend on it. */
export type Tenant = Pick<Call, 'world' | 'unit'>

/** A field's rules for input and display, and the source of its value. */
export interface Traits<V> {
  required?: boolean
  readOnly?: boolean
  /** Only members with this role see the field. */
  only?: Role
  masked?: boolean
  /** Rows of a sub-form with identical values in these fields are marked. */
  unique?: boolean
  /** Percent of the form's width. */
  width?: number
  labelBeside?: boolean
  noLabel?: boolean
  /** The initial value in a new record. */
  defaultValue?: (call: Call) => V
  /** The fields from which the server computes this one; those of a sub-form pass the values of all rows. */
  from?: string[]
  compute?: (...numbers: number[]) => V
}

export interface Field<V = any> extends Traits<V> {
  /** Unique name; `form()` makes it from the type and a number, unless other code relies on a fixed one. */
  un: string
  elementName: string
  title: string
  /** Settings from the form designer; those of plug-ins refer to other fields. */
  config: (un: (name: string) => string) => ElementConfig
  /** Converts a value from the sample data to the stored and the displayed value. */
  encode: (value: V, tenant: Tenant) => Value
  options?: Options
  fields?: Record<string, Field>
}
export type Fields = Record<string, Field>

/** Traits and designer settings together; `names` returns the settings that refer to other fields. */
type FieldOptions<V> = Traits<V> & ElementConfig & { un?: string; names?: Field['config'] }
const traits = [
  'required',
  'readOnly',
  'only',
  'masked',
  'unique',
  'width',
  'labelBeside',
  'noLabel',
  'defaultValue',
  'from',
  'compute',
] as const

function field<V>(elementName: string, title: string, more: FieldOptions<V>, encode: Field<V>['encode']): Field<V> {
  const isSetting = (name: string) => !['un', 'names'].includes(name) && !(traits as readonly string[]).includes(name)
  const settings = Object.fromEntries(Object.entries(more).filter(([name]) => isSetting(name)))
  const own = Object.fromEntries(traits.filter((name) => name in more).map((name) => [name, more[name]])) as Traits<V>
  return { un: more.un ?? '', elementName, title, config: (un) => ({ ...settings, ...more.names?.(un) }), encode, ...own }
}

const toValue = (value: unknown): Value => ({ sv: value, rv: value })
const joinValues = <T>(list: T[], toKey: (item: T) => string, toLabel: (item: T) => string): Value => ({
  sv: list.map(toKey).join(),
  rv: list.map(toLabel).join(),
})

// Texts and numbers
const textField =
  (elementName: string, settings: ElementConfig) =>
  (title: string, more: FieldOptions<string> = {}) =>
    field<string>(elementName, title, { hint: `请输入${title}`, ...settings, ...more }, toValue)
export const text = textField('inputbox', { length: '200', range_all_char: '数字,中文,字母' })
export const email = textField('email', { value_range: '全部' })
export const phone = textField('cell_phone_number', { value_range: '手机号码' })
export const idCard = textField('id_card', { value_range: '18位' })

export const number = (title: string, more: FieldOptions<number> = {}) =>
  field<number>('number', title, { hint: `请输入${title}`, data_rule: '2', number_units: '无', ...more }, (value) =>
    toValue(value.toFixed(more.data_rule ?? 2)),
  )

/** `prefix-20261224-0001`; the number starts at 1 every day. */
export const autoNumber = (title: string, prefix: string, more: FieldOptions<string> = {}) => {
  const begin = [
    { type: '英文', value: prefix, separator: '-' },
    { type: '时间', value: '日期', separator: '-' },
  ]
  const numbering_rule = { begin, end: [], incrementRule: { type: '按时间递增', length: '4', increment: '1' } }
  return field<string>('auto_number', title, { readOnly: true, numbering_rule, el: '', ...more }, toValue)
}

// Choices
export interface Options {
  id: string
  tree: EnumNode[]
}
export type Branches = { [label: string]: Branches } | string[]

/** A list of labels, or a tree of them; keys are made from the positions. */
export function options(id: string, branches: Branches): Options {
  const toNodes = (subBranches: Branches, parent: string): EnumNode[] =>
    Object.entries(Array.isArray(subBranches) ? Object.fromEntries(subBranches.map((label) => [label, []])) : subBranches).map(
      ([value, children], i) => {
        const key = `${parent}${i + 1}`
        const childList = toNodes(children, `${key}0`)
        return { key, value, ...(childList.length && { childList }) }
      },
    )
  return { id, tree: toNodes(branches, '') }
}

const nodeOf = (list: EnumNode[] = [], label: string): EnumNode => {
  const node = list.find(({ value }) => value === label)
  if (!node) throw new Error(`no option ${label}`)
  return node
}
const optionSettings = (from: Options) => ({ options_value: { enumId: from.id, enumKeys: ['all'] } })
const toSelectedValue = (from: Options, labels: string[]) =>
  joinValues(
    from.tree.filter(({ value }) => labels.includes(value)),
    ({ key }) => key,
    ({ value }) => value,
  )

export const choice = (title: string, from: Options, more: FieldOptions<string> = {}) => ({
  ...field<string>(
    'pull_down',
    title,
    { hint: `请选择${title}`, select_number: '1', mode: '下拉模式', ...optionSettings(from), ...more },
    (label) => {
      const { key, value } = nodeOf(from.tree, label)
      return { sv: key, rv: value }
    },
  ),
  options: from,
})
export const choices = (title: string, from: Options, more: FieldOptions<string[]> = {}) => ({
  ...field<string[]>(
    'checkbox',
    title,
    { hint: `请选择${title}`, select_number: String(from.tree.length), mode: '下拉模式', ...optionSettings(from), ...more },
    (labels) => toSelectedValue(from, labels),
  ),
  options: from,
})
/** Sample values are paths: "江苏省/苏州市". */
export const cascade = (title: string, from: Options, more: FieldOptions<string> = {}) => ({
  ...field<string>('cascade_select', title, { hint: `请选择${title}`, ...optionSettings(from), ...more }, (path) => {
    const nodes: EnumNode[] = []
    for (const label of path.split('/')) nodes.push(nodeOf(nodes.at(-1)?.childList ?? from.tree, label))
    return { sv: nodes.map(({ key }) => key).join(':'), rv: path }
  }),
  options: from,
})

// Dates and times
/** Sample values are written "yyyy-MM-dd HH:mm:ss", or the part of it that the field holds. */
const timeField =
  (elementName: string, rule: string) =>
  (title: string, more: FieldOptions<string> = {}) => {
    const pattern = (more.data_rule ?? rule).replace('yyyy', 'YYYY').replace('dd', 'DD')
    return field<string>(elementName, title, { hint: `请选择${title}`, data_rule: rule, range: '无', ...more }, (value) => ({
      sv: value,
      rv: dayjs(elementName === 'date' ? `2020-01-01 ${value}` : value).format(pattern),
    }))
  }
export const dateTime = timeField('calendar_date', 'yyyy-MM-dd HH:mm')
export const date = timeField('calendar', 'yyyy-MM-dd')
export const time = timeField('date', 'HH:mm')

// Persons and places
/** Sample values are names of people of the enterprise. */
export const staff = (title: string, more: FieldOptions<string[]> = {}) =>
  field<string[]>('staff', title, { hint: `请选择${title}`, format: '单个', range: '本组织', ...more }, (names, { world, unit }) => {
    const { persons, memberships } = people(world)
    const members = memberships.filter((membership) => membership.unit === unit.id)
    const selectedMembers = names.flatMap((name) => {
      const membership = members.find(({ person }) => persons.some((it) => it.id === person && it.name === name))
      return membership ? [{ name, sourceId: membership.id, type: 'person', personId: membership.person }] : []
    })
    return {
      sv: selectedMembers.length ? JSON.stringify(selectedMembers) : null,
      rv: selectedMembers.map(({ name }) => name).join() || null,
    }
  })
export const callerName = ({ person }: Call): string[] => [person.name]
export const callerDepartment = ({ world, membership }: Call): string[] =>
  people(world)
    .departments.filter(({ id }) => id === membership.department)
    .map(({ name }) => name)

type NamedItem = { id: string; name: string; unit?: string }
const organisationField =
  (elementName: string, listOf: (world: World) => NamedItem[]) =>
  (title: string, more: FieldOptions<string[]> = {}) =>
    field<string[]>(elementName, title, { hint: `请选择${title}`, format: '单个', range: '本组织', ...more }, (names, { world, unit }) =>
      joinValues(
        listOf(world).filter((item) => names.includes(item.name) && (!item.unit || item.unit === unit.id)),
        ({ id }) => id,
        ({ name }) => name,
      ),
    )
export const department = organisationField('department', (world) => people(world).departments)
export const post = organisationField('post', (world) => people(world).posts)
export const organization = organisationField('organization', (world) => people(world).units)

export interface MapPlace {
  address: string
  name?: string
  lat: number
  lng: number
  /** The selected route from here to another place. */
  guide?: string
}
const wholeCountry = [{ key: '100000', value: '全国' }]
export const place = (title: string, more: FieldOptions<MapPlace> = {}) => {
  const settings = { map_model: '普通模式', defaultv: '无', locked: '否', value_range: wholeCountry, amap_instance: mapInstance, ...more }
  return field<MapPlace>('map_pickup', title, settings, ({ name, ...location }) => ({
    sv: { ...location, name: name ?? location.address, tip: settings.defaultv },
    rv: location.address,
  }))
}
/** Keys of the external map service. */
export const mapInstance = { configs: { webServiceKey: 'sandbox', JsApiKey: 'sandbox', securityKey: '' } }

// Files
export interface FileReference {
  id: string
  name: string
}
const fileField =
  (elementName: string, settings: ElementConfig) =>
  (title: string, more: FieldOptions<FileReference[]> = {}) =>
    field<FileReference[]>(elementName, title, { single_size_limit: '20', ...settings, ...more }, (files) =>
      joinValues(
        files,
        ({ id }) => id,
        ({ name }) => name,
      ),
    )
export const pictures = fileField('picture_upload', {
  max_number: '9',
  compression_upload: '启用',
  compression_value: '80',
  upload_type: '全部',
  show_type: '缩略模式',
  adaptive_mode: '宽度固定',
  hint: '上传图片',
})
export const attachments = fileField('annex_upload', { max_number: '9' })
export const video = (title: string, more: FieldOptions<string> = {}) =>
  field<string>('video_play', title, { upload_type: '用户视频', size_limit: '50M', play_size: '16:9', auto_play: '否', ...more }, toValue)

// Elements without a value, and sub-forms
/** Plug-ins and fixed elements. */
export const element = (elementName: string, title: string, more: FieldOptions<undefined> = {}) =>
  field<undefined>(elementName, title, more, toValue)
/** A formula refers to fields by their titles in the form. */
export const formula = (text: string) => JSON.stringify({ text })

type RowsOf<F extends Fields> = { [K in keyof F]?: F[K] extends Field<infer V> ? V : never }[]
export const rows = <F extends Fields>(title: string, fields: F, more: FieldOptions<RowsOf<F>> = {}): Field<RowsOf<F>> & { fields: F } => ({
  ...field<RowsOf<F>>('subform', title, { row_no_attribute: '显示行号', fixed_row_height: '否', ...more }, toValue),
  fields,
})
