import { idOf, rowsOf, type Values } from '@/components/kolt-form/record-values'
import type { FieldValue, FormDataRecord, SavedFormRecord, SubformRowValue } from '@/components/kolt-form/types'
import { isEqual } from '@/submit/comparing'

type Stored = Pick<FormDataRecord, 'formElements'>

/** A record may leave out what is empty. */
const storedIn = (values: readonly FieldValue[], un: string): FieldValue =>
  values.find((value) => value.un === un) ?? { un, sv: null, rv: null }
const isEntry = ({ un }: { un: string }) => un !== 'id' && un !== 'row_no'
const isChanged = (now: Values[number], before: readonly FieldValue[]) => {
  const { sv, rv } = storedIn(before, now.un)
  return isEntry(now) && !isEqual([now.sv, now.rv], [sv, rv])
}

/** The names of the fields that a draft holds otherwise than the record; cells of stored rows as "table.row.column". */
export function changedIn({ formElements }: SavedFormRecord, record: Partial<Stored>): string[] {
  const stored = record.formElements ?? []
  return (formElements as Values).flatMap((value) => {
    const { un, rv } = value
    if (!rv?.selectDatas) return isChanged(value, stored) ? [un] : []
    const before = new Map(rowsOf(record, un).map((row) => [idOf(row), row.formElements]))
    return (rv.selectDatas as SubformRowValue[]).flatMap((row) => {
      const cells = before.get(idOf(row))
      return cells ? row.formElements.filter((cell) => isChanged(cell, cells)).map((cell) => `${un}.${idOf(row)}.${cell.un}`) : []
    })
  })
}

/**
 * The record on which a draft was written, as far as the draft can tell: what its user has changed stands there as it is `now`, and
 * so counts as changed by nobody else.
 */
export function recordBefore(draft: Stored, now: Stored, isOwn: (name: string, field: string) => boolean): FormDataRecord {
  const formElements = draft.formElements.map((value): FieldValue => {
    const { un, rv } = value
    const stored = storedIn(now.formElements, un)
    if (!rv?.selectDatas) return isOwn(un, un) ? stored : value
    const there = new Map(rowsOf(now, un).map((row) => [idOf(row), row]))
    const deleted = ((rv.deleteDatas ?? []) as SubformRowValue[]).flatMap((row) => there.get(idOf(row)) ?? [])
    const left = rowsOf(draft, un)
      .filter(idOf)
      .flatMap((row) => {
        const id = idOf(row)
        const cells = there.get(id)?.formElements
        const isOwnCell = (cell: FieldValue) => isEntry(cell) && isOwn(`${un}.${id}.${cell.un}`, `${un}.${cell.un}`)
        // One that others have deleted stays as a new one where it was changed.
        if (!cells) return row.formElements.some(isOwnCell) ? [] : row
        return { ...row, formElements: row.formElements.map((cell) => (isOwnCell(cell) ? storedIn(cells, cell.un) : cell)) }
      })
    return { un, sv: null, rv: { selectDatas: [...left, ...deleted] } }
  })
  return { formElements }
}
