import type { SentRow } from '@/components/kolt-form/form-types'
import type { FieldValue, FormDataRecord, SavedFormRecord, SubformRowValue, SubformValue } from '@/components/kolt-form/types'
import { isEqual } from '@/submit/comparing'
import { idOf, rowsOf, valueOf, versionOf, type Values } from './record-values'

/** The data of a save, and the keys of the rows, which `record` identifies by number. */
export interface SentRecord {
  record: SavedFormRecord
  rows: Record<string, SentRow[]>
  /** The keys of fields that the user can't edit: the server sets them. */
  fixed?: string[]
}

const numberOf = ({ formElements }: { formElements: Values }) => Number(valueOf(formElements, 'row_no')?.rv)
const isSubform = (value: SavedFormRecord['formElements'][number]): value is { un: string; rv: SubformValue } =>
  Array.isArray((value.rv as SubformValue | null)?.insertDatas)

/** Everything in the record that the user has entered. */
export function getUserInput({ record, fixed = [] }: SentRecord): SavedFormRecord {
  const isEntered = (key: string) => !fixed.includes(key)
  const formElements = record.formElements.flatMap((value): SavedFormRecord['formElements'] => {
    if (!isSubform(value)) return isEntered(value.un) ? [value] : []
    const withEnteredValues = (row: SubformRowValue) => ({
      ...row,
      formElements: row.formElements.filter(({ un }) => isEntered(`${value.un}.${un}`)),
    })
    const { insertDatas, updateDatas, ...rv } = value.rv
    return [{ ...value, rv: { ...rv, insertDatas: insertDatas.map(withEnteredValues), updateDatas: updateDatas.map(withEnteredValues) } }]
  })
  return { ...record, formElements }
}

const containsValues = (stored: Values, given: Values): boolean =>
  given.every(({ un, sv, rv }) => isEqual({ sv, rv }, { sv: valueOf(stored, un)?.sv, rv: valueOf(stored, un)?.rv }))

/** For each given row, the saved one with its values, if any. Row numbers prove nothing, because others may have added rows above. */
function findStoredRows(stored: SubformRowValue[], given: SubformRowValue[]): (SubformRowValue | undefined)[] {
  const givenIds = new Set(given.map(idOf).filter(Boolean))
  const byId = new Map(stored.map((row) => [idOf(row), row]))
  const added = stored.filter((row) => !givenIds.has(idOf(row)))
  return given.map((row) => {
    const values = row.formElements.filter(({ un }) => un !== 'id' && un !== 'row_no')
    const isSameRow = (it?: SubformRowValue) => it && containsValues(it.formElements, values)
    const id = idOf(row)
    if (id) return isSameRow(byId.get(id)) ? byId.get(id) : undefined
    const place = added.findIndex(isSameRow)
    return place < 0 ? undefined : added.splice(place, 1)[0]
  })
}

/** Whether a record contains everything that the user entered. `isComplete`: including all of its rows, as in a draft. */
export function hasSubmittedValues(
  stored: Pick<FormDataRecord, 'formElements'>,
  { formElements }: SavedFormRecord,
  isComplete = false,
): boolean {
  const fieldValues = formElements.filter((value) => !isSubform(value))
  return (
    containsValues(stored.formElements, fieldValues) &&
    formElements.filter(isSubform).every(({ un, rv }) => {
      const rows = rowsOf(stored, un)
      const deletedIds = rv.deleteDatas.map(idOf)
      const given = [...rv.insertDatas, ...rv.updateDatas, ...rv.selectDatas]
      if (isComplete && rows.length !== given.length) return false
      return !rows.some((row) => deletedIds.includes(idOf(row))) && findStoredRows(rows, given).every(Boolean)
    })
  )
}

const keyOf = ({ rows }: SentRecord, un: string, row: SubformRowValue) =>
  rows[un]?.find(({ number }) => number === numberOf(row))?.key ?? ''

/** The ids of the new rows after a save, by row key. */
export function idsOfNewRows(sent: SentRecord, stored: FormDataRecord): Map<string, string> {
  const tables = getUserInput(sent).formElements.filter(isSubform)
  return new Map(
    tables.flatMap(({ un, rv }) => {
      const given = [...rv.updateDatas, ...rv.insertDatas]
      return findStoredRows(rowsOf(stored, un), given).flatMap((row, i): [string, string][] =>
        row && !idOf(given[i]!) ? [[keyOf(sent, un, given[i]!), idOf(row)]] : [],
      )
    }),
  )
}

/** The record right after a save, without later changes by others; new rows have the given ids. */
export function recordAfterSave(before: Partial<FormDataRecord>, { record, rows }: SentRecord, ids: Map<string, string>): FormDataRecord {
  const withId = ({ key, values }: SentRow) => {
    const id = ids.get(key)
    return { formElements: id ? [...values.filter(({ un }) => un !== 'id'), { un: 'id', sv: id, rv: id }] : values }
  }
  const values = new Map([...(before.formElements ?? []), ...record.formElements].map((value) => [value.un, value]))
  const formElements = [...values.values()].map((value): FieldValue => {
    const own = rows[value.un]
    return { sv: null, ...value, ...(own && { rv: { selectDatas: own.map(withId) } }) }
  })
  return { formElements }
}

/** The versions of the saved rows: as the server lists them, otherwise by row id. */
export const rowVersions = ({ formElements, subFormRowNoVersion }: FormDataRecord): Record<string, unknown> =>
  subFormRowNoVersion ??
  Object.fromEntries(formElements.flatMap(({ rv }) => (rv?.selectDatas ?? []).map((row: SubformRowValue) => [idOf(row), versionOf(row)])))
