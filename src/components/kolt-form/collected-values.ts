/*
 * Collects the current values of a form and its sub-forms into the structure that is sent to the
 * server. `collectForm` chooses the fields and leaves each sub-form to a callback, which can use
 * `collectSubform` to sort the rows into lists by mode. Both pass values through the same
 * conversion, so blanks go out as `null`, and both can leave out unchanged values while keeping
 * ids.
 */
import { valueKindOf } from './elementTypes'
import { isDataField, notPluginFields, parseJson } from './formUtils'
import type { FieldValue, FormElementRecord, SavedFormRecord, SubformRow, SubformRowValue, SubformValue } from './types'

export type CollectMode = 'New' | 'Update' | 'Show' | 'quote' | 'saveDraft' | 'subform'

export interface CollectOptions {
  onlyChanged?: boolean
  mode: CollectMode
  /** Returns a new row's default values instead of the rows of each sub-form. */
  subformDefaultData?: boolean
}

/**
 * Zero and `false` are values, not blanks.
 */
export const isEmpty = (value: unknown): boolean => value === '' || value === null || value === undefined

const hasPlace = (sv: unknown): boolean => {
  // One coordinate other than zero is enough: `{"lat":0,"lng":30}` is a place, `{"lat":0,"lng":0}`
  // is not.
  const place = parseJson<{ lat?: unknown; lng?: unknown } | null>(sv, null)
  return Boolean(place?.lat || place?.lng)
}

/** A value as it is sent: empty ones, and places without coordinates, as `null`. */
function toValue({ un, sv, rv }: FieldValue, elementName: string): FieldValue {
  const noPlace = valueKindOf(elementName) === 'place' && !isEmpty(sv) && !hasPlace(sv)
  return { un, sv: isEmpty(sv) || noPlace ? null : sv, rv: isEmpty(rv) ? null : rv }
}

/** The values of a form in the format that all form endpoints accept. */
export function collectForm(
  list: FormElementRecord[],
  { onlyChanged = false, mode }: CollectOptions,
  version: string | number | null | undefined,
  subformValue: (item: FormElementRecord) => SubformValue,
): SavedFormRecord {
  const takesPart = ({ un, elementName, formElements }: FormElementRecord) =>
    un === 'id' ? !isEmpty(formElements.sv) : isDataField(un) && notPluginFields(elementName)
  return {
    formElements: list.filter(takesPart).flatMap((item): SavedFormRecord['formElements'] => {
      // Sent even with `onlyChanged` and no change of its own, because the changes are recorded in
      // the cells of its rows.
      if (item.elementName === 'subform') return [{ un: item.un, rv: subformValue(item) }]
      return !onlyChanged || item.changed || item.un === 'id' ? [toValue(item.formElements, item.elementName)] : []
    }),
    version: mode === 'New' ? null : (version ?? null),
    hasQfPaymentPlugin: list.some(({ elementName }) => elementName === 'payment_qf_plugin'),
  }
}

export const defaultRow = ({ childWidget = [] }: FormElementRecord): FieldValue[] =>
  childWidget
    .filter(({ un }) => isDataField(un))
    .map(({ un, default: start }) => ({ un, sv: null, rv: null, ...(un !== 'row_no' && start) }))

/** A sub-form's rows, in the lists that `mode` requires. */
export function collectSubform(
  item: FormElementRecord,
  rows: SubformRow[],
  deleted: SubformValue['deleteDatas'],
  { onlyChanged = false, mode, subformDefaultData }: CollectOptions,
): SubformValue {
  if (subformDefaultData) {
    // Callers expect the plain values here, not rows.
    const selectDatas = defaultRow(item) as unknown as SubformRowValue[]
    return { insertDatas: [], updateDatas: [], deleteDatas: [], selectDatas }
  }
  const value: SubformValue = { insertDatas: [], updateDatas: [], deleteDatas: deleted, selectDatas: [] }
  for (const row of rows) {
    // Decides below whether the id cell is sent and which list the row goes into.
    const id = row.id?.formElements.sv
    const record: SubformRowValue = { formElements: [], version: row.version?.formElements.sv ?? null }
    for (const { un, elementName } of item.childWidget ?? []) {
      const cell = row[un]
      if (!cell || (un === 'id' ? isEmpty(id) : !isDataField(un))) continue
      // Row number and id are kept, so an unchanged row is still sent, with just these two.
      if (onlyChanged && !cell.changed && un !== 'row_no' && un !== 'id') continue
      const sent = toValue(cell.formElements, elementName)
      // Clears the displayed text as well, which `toValue` alone would keep.
      const noPlace = valueKindOf(elementName) === 'place' && sent.sv === null
      record.formElements.push(noPlace ? { un, sv: null, rv: null } : sent)
    }
    // `toTableRow` later tells new draft rows from stored ones by this id.
    if (mode === 'saveDraft' && !isEmpty(id)) record.id = id
    // Quotes and drafts get all rows in one list. Otherwise `isNew` outweighs an id: a copied row
    // that still has one is inserted, not updated.
    if (mode === 'quote' || mode === 'saveDraft') value.selectDatas.push(record)
    else (row.id?.isNew || isEmpty(id) ? value.insertDatas : value.updateDatas).push(record)
  }
  return value
}
