import type { SentRow } from '@/components/kolt-form/host'
import type { FieldValue, FormDataRecord, SavedFormRecord, SubformRowValue, SubformValue } from '@/components/kolt-form/types'
import { isSame } from '@/sending/comparing'
import { idOf, rowsOf, valueOf, versionOf, type Values } from './record-values'

/** What a save sends, and by their keys the rows that it names by numbers. */
export interface SentRecord {
  record: SavedFormRecord
  rows: Record<string, SentRow[]>
  /** The keys of fields that the user can't write: the server sets them by itself. */
  fixed?: string[]
}

const numberOf = ({ formElements }: { formElements: Values }) => Number(valueOf(formElements, 'row_no')?.rv)
const isSubform = (value: SavedFormRecord['formElements'][number]): value is { un: string; rv: SubformValue } =>
  Array.isArray((value.rv as SubformValue | null)?.insertDatas)

/** All that the user gave of a record. */
export function givenOf({ record, fixed = [] }: SentRecord): SavedFormRecord {
  const isGiven = (key: string) => !fixed.includes(key)
  const formElements = record.formElements.flatMap((value): SavedFormRecord['formElements'] => {
    if (!isSubform(value)) return isGiven(value.un) ? [value] : []
    const own = (row: SubformRowValue) => ({ ...row, formElements: row.formElements.filter(({ un }) => isGiven(`${value.un}.${un}`)) })
    const { insertDatas, updateDatas, ...rv } = value.rv
    return [{ ...value, rv: { ...rv, insertDatas: insertDatas.map(own), updateDatas: updateDatas.map(own) } }]
  })
  return { ...record, formElements }
}

const agree = (stored: Values, given: Values): boolean =>
  given.every(({ un, sv, rv }) => isSame({ sv, rv }, { sv: valueOf(stored, un)?.sv, rv: valueOf(stored, un)?.rv }))

/** Tells whether a record has all that the user gave. */
export function holds(stored: FormDataRecord, { formElements }: SavedFormRecord): boolean {
  const own = formElements.filter((value) => !isSubform(value))
  return (
    agree(stored.formElements, own) &&
    formElements.filter(isSubform).every(({ un, rv }) => {
      const rows = rowsOf(stored, un)
      const gone = rv.deleteDatas.map(idOf)
      const has = (sent: SubformRowValue) =>
        rows.some((row) => numberOf(row) === numberOf(sent) && agree(row.formElements, sent.formElements))
      return !rows.some((row) => gone.includes(idOf(row))) && [...rv.insertDatas, ...rv.updateDatas].every(has)
    })
  )
}

const keyOf = ({ rows }: SentRecord, un: string, row: SubformRowValue) =>
  rows[un]?.find(({ number }) => number === numberOf(row))?.key ?? ''

/** The ids that new rows have got, by their keys in the form. */
export function storedRows(sent: SentRecord, stored: FormDataRecord): Map<string, string> {
  const tables = sent.record.formElements.filter(isSubform)
  return new Map(
    tables.flatMap(({ un, rv }) =>
      rv.insertDatas.flatMap((row): [string, string][] => {
        const known = rowsOf(stored, un).find((it) => numberOf(it) === numberOf(row))
        return known ? [[keyOf(sent, un, row), idOf(known)]] : []
      }),
    ),
  )
}

/** The record as a save has made it, whatever others have stored since; new rows have got the given ids. */
export function afterSave(before: Partial<FormDataRecord>, { record, rows }: SentRecord, ids: Map<string, string>): FormDataRecord {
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

/** The versions of the stored rows: as the server names them, else by their ids. */
export const rowVersions = ({ formElements, subFormRowNoVersion }: FormDataRecord): Record<string, unknown> =>
  subFormRowNoVersion ??
  Object.fromEntries(formElements.flatMap(({ rv }) => (rv?.selectDatas ?? []).map((row: SubformRowValue) => [idOf(row), versionOf(row)])))
