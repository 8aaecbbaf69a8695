import { valueKindOf } from './elementTypes'
import { notFormSysFields, notPluginFields, parseJson } from './formUtils'
import type { FieldValue, FormElementRecord, SavedFormRecord, SubformRow, SubformRowValue, SubformValue } from './types'

/** What a form's values are collected for. */
export type CollectMode = 'New' | 'Update' | 'Show' | 'quote' | 'saveDraft' | 'subform'

export interface CollectOptions {
  onlyChanged?: boolean
  mode: CollectMode
  /** Each sub-form tells what a new row starts with, in place of its rows. */
  subformDefaultData?: boolean
}

export const isEmpty = (value: unknown): boolean => value === '' || value === null || value === undefined

const hasPlace = (sv: unknown): boolean => {
  const place = parseJson<{ lat?: unknown; lng?: unknown } | null>(sv, null)
  return Boolean(place?.lat || place?.lng)
}

/** A value as it is sent: empty ones as null, a place without coordinates as none. */
function toValue({ un, sv, rv }: FieldValue, elementName: string): FieldValue {
  const noPlace = valueKindOf(elementName) === 'place' && !isEmpty(sv) && !hasPlace(sv)
  return { un, sv: isEmpty(sv) || noPlace ? null : sv, rv: isEmpty(rv) ? null : rv }
}

/** The values of a form in the one format that every form command takes. */
export function collectForm(
  list: FormElementRecord[],
  { onlyChanged = false, mode }: CollectOptions,
  version: string | number | null | undefined,
  subformValue: (item: FormElementRecord) => SubformValue,
): SavedFormRecord {
  const takesPart = ({ un, elementName, formElements }: FormElementRecord) =>
    un === 'id' ? !isEmpty(formElements.sv) : notFormSysFields(un) && notPluginFields(elementName)
  return {
    formElements: list.filter(takesPart).flatMap((item): SavedFormRecord['formElements'] => {
      if (item.elementName === 'subform') return [{ un: item.un, rv: subformValue(item) }]
      return !onlyChanged || item.changed || item.un === 'id' ? [toValue(item.formElements, item.elementName)] : []
    }),
    version: mode === 'New' ? null : (version ?? null),
    hasQfPaymentPlugin: list.some(({ elementName }) => elementName === 'payment_qf_plugin'),
  }
}

/** What a new row of a sub-form starts with. */
export const defaultRow = ({ childWidget = [] }: FormElementRecord): FieldValue[] =>
  childWidget
    .filter(({ un }) => notFormSysFields(un))
    .map(({ un, default: start }) => ({ un, sv: null, rv: null, ...(un !== 'row_no' && start) }))

/** The rows of a sub-form in the lists that the purpose asks for. */
export function collectSubform(
  item: FormElementRecord,
  rows: SubformRow[],
  deleted: SubformValue['deleteDatas'],
  { onlyChanged = false, mode, subformDefaultData }: CollectOptions,
): SubformValue {
  if (subformDefaultData) {
    // Whoever asks for it takes the bare values.
    const selectDatas = defaultRow(item) as unknown as SubformRowValue[]
    return { insertDatas: [], updateDatas: [], deleteDatas: [], selectDatas }
  }
  const value: SubformValue = { insertDatas: [], updateDatas: [], deleteDatas: deleted, selectDatas: [] }
  for (const row of rows) {
    const id = row.id?.formElements.sv
    const record: SubformRowValue = { formElements: [], version: row.version?.formElements.sv ?? null }
    for (const { un, elementName } of item.childWidget ?? []) {
      const cell = row[un]
      if (!cell || (un === 'id' ? isEmpty(id) : !notFormSysFields(un))) continue
      if (onlyChanged && !cell.changed && un !== 'row_no' && un !== 'id') continue
      const sent = toValue(cell.formElements, elementName)
      const noPlace = valueKindOf(elementName) === 'place' && sent.sv === null
      record.formElements.push(noPlace ? { un, sv: null, rv: null } : sent)
    }
    if (mode === 'saveDraft' && !isEmpty(id)) record.id = id
    if (mode === 'quote' || mode === 'saveDraft') value.selectDatas.push(record)
    else (row.id?.isNew || isEmpty(id) ? value.insertDatas : value.updateDatas).push(record)
  }
  return value
}
