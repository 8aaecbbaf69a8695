/*
 * Applies what a user entered in a form to a record. The submitted JSON is parsed, then
 * `withSubmitted` copies the base record, writes the permitted fields, merges the rows of
 * sub-forms and finally calculates the computed fields. `recordOnScreen` uses the same path for a
 * form that is still being filled in, without refusing changes to locked fields. The result is a
 * separate record; storing it is up to the caller.
 */
import type { SavedFormRecord, SubformRowValue, SubformValue } from '../../src/components/kolt-form/types'
import { refuse } from '../core'
import type { FormCall } from './command'
import type { Field, Value, FormRecord, Row, Values } from './fields'
import type { Form } from './form'
import { compute, defaultRecord, fieldsOf, isSubform, newRow, recordsOf } from './records'

export const parseSubmitted = (text = ''): SavedFormRecord => {
  try {
    // Missing text becomes an empty string, which isn't valid JSON either, so it is refused in the
    // same way.
    return JSON.parse(text)
  } catch {
    return refuse('表单数据无法读取')
  }
}

/** A submitted value; that of a sub-form has no `sv`. */
type SubmittedValue = { un: string; sv?: unknown; rv?: unknown }
const valueAt = (values: SubmittedValue[], un: string): SubmittedValue | undefined => values.find((value) => value.un === un)
export const idOf = ({ formElements }: { formElements: SubmittedValue[] }): string => String(valueAt(formElements, 'id')?.sv ?? '')

const isEmpty = (value: unknown) => value === null || value === undefined || value === ''
/**
 * Null, undefined and an empty string count as the same, so a page that sends '' for a stored null
 * hasn't changed the field.
 */
const sameValue = (a: Value | undefined, b: SubmittedValue) =>
  isEmpty(a?.sv) ? isEmpty(b.sv) : JSON.stringify(a?.sv) === JSON.stringify(b.sv) && String(a?.rv ?? '') === String(b.rv ?? '')

/** Fields that quotes fill are saved even if the user may not edit them. */
const quotedKeys = (form: Form): Set<string> =>
  new Set(Object.values(form.functions).flatMap(({ quote }) => Object.keys(quote?.fieldMap ?? {}).map(form.key)))

/**
 * The record with the user's input. Computed fields are calculated. Fields that the user may not edit keep their values; if a visible one
 * was changed in a stored record, the request is refused.
 */
export function withSubmitted(call: FormCall, submitted: SavedFormRecord, base: FormRecord, isStored: boolean): FormRecord {
  const { form, grants } = call
  // Work happens on a copy, so a refusal halfway through leaves the stored record as it was.
  const record = structuredClone(base)
  const editableKeys = new Set([...grants.editable, ...quotedKeys(form)])
  const writeFields = (fields: Field[], values: Values, from: SubmittedValue[], within = '') => {
    for (const field of fields) {
      const value = valueAt(from, field.un)
      // A field missing from the input keeps its value. Computed fields are ignored here, since
      // `compute` sets them at the end.
      if (!value || isSubform(field) || field.compute) continue
      const key = within + field.un
      if (editableKeys.has(key)) values[field.un] = { sv: value.sv ?? null, rv: value.rv ?? null }
      else if (isStored && grants.displayable.includes(key) && !sameValue(values[field.un], value))
        refuse(`您没有修改「${field.title}」的权限`)
    }
  }
  writeFields(fieldsOf(form.fields), record.values, submitted.formElements)
  // Just the rows of this record are used, as templates for new rows; its other defaults don't
  // overwrite the base.
  const defaults = defaultRecord(call, form)
  for (const field of fieldsOf(form.fields)) {
    const value = valueAt(submitted.formElements, field.un)?.rv as Partial<SubformValue> | undefined
    if (!isSubform(field) || !value) continue
    const writeRow = (row: Row, from: SubformRowValue) => writeFields(fieldsOf(field.fields), row.values, from.formElements, `${field.un}.`)
    // Each new row needs its own copy of the default values, or later writes would change the
    // template and all rows made from it.
    const makeRow = () => newRow(structuredClone(defaults.rows[field.un]![0]!.values))
    record.rows[field.un] = mergeRows(record.rows[field.un]!, value, makeRow, writeRow)
  }
  // This must follow the merge, because totals read the final rows.
  compute(call, form, record)
  return record
}

const numberOf = (row: SubformRowValue) => Number(valueAt(row.formElements, 'row_no')?.rv)

function mergeRows(
  stored: Row[],
  submitted: Partial<SubformValue>,
  makeRow: () => Row,
  writeRow: (row: Row, from: SubformRowValue) => void,
): Row[] {
  const { insertDatas = [], updateDatas = [], deleteDatas = [], selectDatas = [] } = submitted
  const deleted = deleteDatas.map(idOf)
  const positions = new Map(stored.map((row, i) => [row, i + 1]))
  // Stored rows that appear in none of the submitted lists are kept; a row disappears only if it
  // is listed as deleted.
  const rows = stored.filter(({ id }) => !deleted.includes(id))
  for (const from of [...updateDatas, ...insertDatas, ...selectDatas]) {
    const id = idOf(from)
    const storedRow = id ? rows.find((row) => row.id === id) : undefined
    // An updated row that is gone was deleted in the meantime. Unknown ids in the other two lists
    // lead to a new row instead.
    if (id && !storedRow && updateDatas.includes(from)) refuse('明细数据已被其他人修改，请刷新后重试')
    const row = storedRow ?? makeRow()
    if (!storedRow) rows.push(row)
    const previousValues = JSON.stringify(row.values)
    writeRow(row, from)
    // The version rises just when the input changed a value, so saving an untouched row doesn't
    // make it look edited.
    if (storedRow && JSON.stringify(row.values) !== previousValues) row.version++
    // The submitted row number wins, then the old position, then the end. If A is deleted from A,
    // B, C and D comes without a number, B has 2, C has 3 and D also 3; the sort is stable, so D
    // stays last.
    positions.set(row, numberOf(from) || positions.get(row) || rows.length)
  }
  return rows.toSorted((a, b) => positions.get(a)! - positions.get(b)!)
}

/** The record on the user's screen: the input, applied to the stored or a new record. */
export function recordOnScreen(call: FormCall, submitted: SavedFormRecord): FormRecord {
  const id = idOf(submitted)
  const stored = recordsOf(call, call.form).find((record) => record.id === id)
  const defaults = defaultRecord(call, call.form)
  // The rows on the screen arrive with the input, so the default rows would appear in addition to
  // them.
  for (const un of Object.keys(defaults.rows)) defaults.rows[un] = []
  return withSubmitted(call, submitted, stored ?? defaults, false)
}
