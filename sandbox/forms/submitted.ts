import type { SavedFormRecord, SubformRowValue, SubformValue } from '../../src/components/kolt-form/types'
import { refuse } from '../core'
import type { FormCall } from './command'
import type { Field, Value, FormRecord, Row, Values } from './fields'
import type { Form } from './form'
import { compute, defaultRecord, fieldsOf, isSubform, newRow, recordsOf } from './records'

export const parseSubmitted = (text = ''): SavedFormRecord => {
  try {
    return JSON.parse(text)
  } catch {
    return refuse('表单数据无法读取')
  }
}

/** A submitted value; that of a sub-form has no `sv`. */
type Sent = { un: string; sv?: unknown; rv?: unknown }
const valueAt = (values: Sent[], un: string): Sent | undefined => values.find((value) => value.un === un)
export const idOf = ({ formElements }: { formElements: Sent[] }): string => String(valueAt(formElements, 'id')?.sv ?? '')

const isNothing = (value: unknown) => value === null || value === undefined || value === ''
const sameValue = (a: Value | undefined, b: Sent) =>
  isNothing(a?.sv) ? isNothing(b.sv) : JSON.stringify(a?.sv) === JSON.stringify(b.sv) && String(a?.rv ?? '') === String(b.rv ?? '')

/** Fields that quotes fill are saved even if the user may not edit them. */
const quotedKeys = (form: Form): Set<string> =>
  new Set(Object.values(form.functions).flatMap(({ quote }) => Object.keys(quote?.take ?? {}).map(form.key)))

/**
 * The record with the user's input. Computed fields are calculated. Fields that the user may not edit keep their values; if a visible one
 * was changed in a stored record, the request is refused.
 */
export function withSubmitted(call: FormCall, sent: SavedFormRecord, base: FormRecord, isStored: boolean): FormRecord {
  const { form, grants } = call
  const record = structuredClone(base)
  const open = new Set([...grants.editable, ...quotedKeys(form)])
  const write = (fields: Field[], values: Values, from: Sent[], within = '') => {
    for (const field of fields) {
      const value = valueAt(from, field.un)
      if (!value || isSubform(field) || field.compute) continue
      const key = within + field.un
      if (open.has(key)) values[field.un] = { sv: value.sv ?? null, rv: value.rv ?? null }
      else if (isStored && grants.displayable.includes(key) && !sameValue(values[field.un], value))
        refuse(`您没有修改「${field.title}」的权限`)
    }
  }
  write(fieldsOf(form.fields), record.values, sent.formElements)
  const fresh = defaultRecord(call, form)
  for (const field of fieldsOf(form.fields)) {
    const value = valueAt(sent.formElements, field.un)?.rv as Partial<SubformValue> | undefined
    if (!isSubform(field) || !value) continue
    const writeRow = (row: Row, from: SubformRowValue) => write(fieldsOf(field.fields), row.values, from.formElements, `${field.un}.`)
    const makeRow = () => newRow(structuredClone(fresh.rows[field.un]![0]!.values))
    record.rows[field.un] = mergeRows(record.rows[field.un]!, value, makeRow, writeRow)
  }
  compute(call, form, record)
  return record
}

const numberOf = (row: SubformRowValue) => Number(valueAt(row.formElements, 'row_no')?.rv)

function mergeRows(stored: Row[], sent: Partial<SubformValue>, make: () => Row, write: (row: Row, from: SubformRowValue) => void): Row[] {
  const { insertDatas = [], updateDatas = [], deleteDatas = [], selectDatas = [] } = sent
  const deleted = deleteDatas.map(idOf)
  const places = new Map(stored.map((row, i) => [row, i + 1]))
  const rows = stored.filter(({ id }) => !deleted.includes(id))
  for (const from of [...updateDatas, ...insertDatas, ...selectDatas]) {
    const id = idOf(from)
    const known = id ? rows.find((row) => row.id === id) : undefined
    if (id && !known && updateDatas.includes(from)) refuse('明细数据已被其他人修改，请刷新后重试')
    const row = known ?? make()
    if (!known) rows.push(row)
    const before = JSON.stringify(row.values)
    write(row, from)
    if (known && JSON.stringify(row.values) !== before) row.version++
    places.set(row, numberOf(from) || places.get(row) || rows.length)
  }
  return rows.toSorted((a, b) => places.get(a)! - places.get(b)!)
}

/** The record on the user's screen: the input, applied to the stored or a new record. */
export function recordOnScreen(call: FormCall, sent: SavedFormRecord): FormRecord {
  const id = idOf(sent)
  const stored = recordsOf(call, call.form).find((record) => record.id === id)
  const fresh = defaultRecord(call, call.form)
  for (const un of Object.keys(fresh.rows)) fresh.rows[un] = []
  return withSubmitted(call, sent, stored ?? fresh, false)
}
