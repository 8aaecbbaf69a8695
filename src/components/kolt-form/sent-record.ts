import type { SentRow } from '@/components/kolt-form/host'
import type { FormDataRecord, SavedFormRecord, SubformRowValue, SubformValue } from '@/components/kolt-form/types'
import { isSame } from '@/sending/comparing'

/** What a save sends, and by their keys the rows that it names by numbers. */
export interface SentRecord {
  record: SavedFormRecord
  rows: Record<string, Pick<SentRow, 'key' | 'number'>[]>
  /** The keys of fields that the user can't write: the server sets them by itself. */
  fixed?: string[]
}

type Values = readonly { un: string; sv?: any; rv?: any }[]
const valueOf = (values: Values, un: string) => values.find((value) => value.un === un)
const idOf = ({ formElements }: { formElements: Values }) => String(valueOf(formElements, 'id')?.sv ?? '')
const numberOf = ({ formElements }: { formElements: Values }) => Number(valueOf(formElements, 'row_no')?.rv)
const rowsOf = ({ formElements }: FormDataRecord, un: string): SubformRowValue[] => valueOf(formElements, un)?.rv?.selectDatas ?? []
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

/**
 * The changes, to be stored over a newer state of the record than the one they were made on: without the rows that were
 * left alone. Rows that have been stored since the form was opened are in `ids`, by their keys.
 */
export function rebased(sent: SentRecord, stored: FormDataRecord, ids: Map<string, string>): SavedFormRecord {
  const formElements = sent.record.formElements.map((value) => {
    if (!isSubform(value)) return value
    const { un, rv } = value
    const now = rowsOf(stored, un)
    const isNew = (row: SubformRowValue) => !ids.has(keyOf(sent, un, row))
    const known = rv.insertDatas.filter((row) => !isNew(row)).map((row) => withId(row, ids.get(keyOf(sent, un, row))!))
    const changed = rv.updateDatas.filter((row) => row.formElements.some((cell) => cell.un !== 'id' && cell.un !== 'row_no'))
    const updateDatas = [...changed, ...known].map((row) => ({
      ...row,
      version: now.find((it) => idOf(it) === idOf(row))?.version ?? row.version,
    }))
    const left = new Set(sent.rows[un]?.map(({ key }) => key))
    const removed = [...ids].filter(([key, id]) => !left.has(key) && now.some((row) => idOf(row) === id))
    const deleteDatas = [...rv.deleteDatas, ...removed.map(([, sv]) => ({ formElements: [{ un: 'id', sv }] }))]
    return { un, rv: { ...rv, insertDatas: rv.insertDatas.filter(isNew), updateDatas, deleteDatas } }
  })
  return { ...sent.record, formElements, version: stored.version ?? null }
}
const withId = (row: SubformRowValue, id: string): SubformRowValue => ({
  ...row,
  formElements: [{ un: 'id', sv: id, rv: id }, ...row.formElements.filter(({ un }) => un !== 'id')],
})

/** The versions of the stored rows by their ids. */
export const rowVersions = ({ formElements }: FormDataRecord): Record<string, unknown> =>
  Object.fromEntries(formElements.flatMap(({ rv }) => (rv?.selectDatas ?? []).map((row: SubformRowValue) => [idOf(row), row.version])))
