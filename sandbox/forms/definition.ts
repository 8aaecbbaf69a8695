/*
 * Converts forms, fields and quotes into the structures that the API exchanges. A definition is
 * built recursively, because a sub-form carries the elements of its own fields, and settings
 * travel as JSON strings inside the outer object. References between fields mostly go through
 * `form.key`, which turns names into keys such as "subform1.number2" and throws on an unknown
 * name.
 */
import type { FormDefinition, FormElementDefinition, QuoteFunctionRecord } from '../../src/components/kolt-form/types'
import type { EnumNode, SearchField } from '../../src/http/groups/form'
import type { Field } from './fields'
import type { FormFunction, Form } from './form'
import { fieldsOf, isSubform } from './records'

const createSystemField = (uniqueName: string, title: string): FormElementDefinition => ({
  uniqueName,
  elementName: uniqueName,
  showName: title,
  elementConfigJson: JSON.stringify({ title }),
})
const systemFields = [createSystemField('id', '主键'), createSystemField('version', '版本')]

/** A form's definition in the format of the API. */
export function toDefinition(form: Form): FormDefinition {
  const element = (field: Field): FormElementDefinition => {
    // A sub-form's elements become a string inside settings that are stringified again, so they
    // are encoded twice. For other fields this is false, and spreading false adds nothing.
    const rows = isSubform(field) && {
      formContent: JSON.stringify({
        formElements: [...systemFields, createSystemField('row_no', '行号'), ...fieldsOf(field.fields).map(element)],
      }),
    }
    // Spread after the field's settings, so this `el` wins over one given there.
    const computed = field.from && { el: field.from.join() }
    return {
      uniqueName: field.un,
      elementName: field.elementName,
      showName: field.title,
      elementConfigJson: JSON.stringify({ title: field.title, ...field.config(form.key), ...computed, ...rows }),
    }
  }
  // Without computed fields this is empty, and `elDependence` is left out altogether.
  const beDependence = dependences(form)
  return {
    uniqueName: form.id,
    showName: form.title,
    formElements: [
      ...systemFields,
      createSystemField('gmt_create', '创建时间'),
      createSystemField('gmt_modified', '修改时间'),
      ...fieldsOf(form.fields).map(element),
    ],
    ...(Object.keys(beDependence).length && { elDependence: { beDependence, staticDependence: {} } }),
    extra: form.extra ?? {},
  }
}

/** Field key → the keys of the fields that are computed from it. */
function dependences(form: Form): Record<string, string[]> {
  const found: Record<string, string[]> = {}
  // Inside a sub-form `within` is its name and a dot, so `from` there names sibling fields, while
  // a main field writes the full path. If `lines` holds `price` and is followed by `total`,
  // computed from "lines.price", the result is { "subform1.number1": ["number2"] }.
  const add = (fields: Form['fields'], within = '') => {
    for (const [name, field] of Object.entries<Field>(fields)) {
      for (const from of field.from ?? []) (found[form.key(within + from)] ??= []).push(form.key(within + name))
      if (isSubform(field)) add(field.fields, `${name}.`)
    }
  }
  add(form.fields)
  return found
}

const valueTypes: Record<string, string> = {
  number: 'NUMBER',
  calendar_date: 'DATETIME',
  calendar: 'DATE',
  date: 'TIME',
  pull_down: 'ENUM',
  checkbox: 'ENUM',
  cascade_select: 'ENUM',
  staff: 'STAFF',
  department: 'DEPMENT',
  organization: 'ORGANIZ',
  post: 'POST',
}
/**
 * Types without an entry, such as NUMBER and DATE, get `rangeOperators` instead.
 */
const operators: Record<string, string[]> = {
  STRING: ['包含', '等于', '不等于', '为空', '非空'],
  ENUM: ['等于', '不等于', '为空', '非空'],
  STAFF: ['包含', '为空', '非空'],
}
operators.DEPMENT = operators.ORGANIZ = operators.POST = operators.STAFF!
const rangeOperators = ['等于', '不等于', '大于等于', '小于等于', '为空', '非空']

/**
 * Only leaves yield an entry, with the keys of the whole path joined like the stored value of a
 * cascade: key 101 below key 1 gives ["1:101", "江苏省/苏州市"].
 */
const pathsOf = (list: EnumNode[], keys: string[] = [], labels: string[] = []): [string, string][] =>
  list.flatMap(({ key, value, childList }) =>
    childList
      ? pathsOf(childList, [...keys, key], [...labels, value])
      : [[[...keys, key].join(':'), [...labels, value].join('/')] as [string, string]],
  )

/** A field in the format of the search pages; `key` is its name there. */
export function toSearchField(key: string, { elementName, title, options }: Field): SearchField {
  const type = valueTypes[elementName] ?? 'STRING'
  return {
    uniqueName: key,
    aliasName: title,
    elementName,
    type,
    conditionOperators: operators[type] ?? rangeOperators,
    ...(options && { value: Object.fromEntries(pathsOf(options.tree)) }),
  }
}

/** A quote in the format of the API: what it fills, and how its records are offered. */
export function toQuoteFunction(form: Form, { id, quote }: FormFunction): QuoteFunctionRecord {
  // The function must have a quote; without one this destructuring throws.
  const { at, source, mode, tile, reloadTriggers = [] } = quote!
  // A card refers to a field as "form.key", and to one of a sub-form in three parts.
  const reference = (name: string) => {
    const key = source.key(name)
    // With the source id "orders", a main field gives "orders.inputbox1" and a sub-form's field
    // "orders[]subform1[]subform1.number2".
    return key.includes('.') ? [source.id, key.split('.')[0], key].join('[]') : `${source.id}.${key}`
  }
  // An empty part, for a card without a picture, stays empty, since looking up an empty name would
  // throw.
  const valueOf = (part: string | string[]) => (typeof part === 'string' ? part && reference(part) : part.map(reference))
  const slots = (tile ?? []).map((part) => ({ value: valueOf(part) }))
  // Slots are numbered from 1 in the order of the tile: the picture is 1, the list of tags 6.
  const keyMap = Object.fromEntries(slots.map((slot, i) => [i + 1, slot]))
  const config = {
    bindElement: form.key(at),
    logicModel: mode === 'auto' || mode === 'fuzzy' ? 'Auto' : 'Manual',
    fuzzyQuery: mode === 'fuzzy',
    styleType: mode === 'cards' ? 1 : 0,
    ...(tile && { tileConfig: JSON.stringify({ mode: 'quote-mode-one', keyMap }) }),
    uniqueNames: reloadTriggers.map(form.key),
  }
  return { id, srcFormName: source.title, config: JSON.stringify(config) }
}
