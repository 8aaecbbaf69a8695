import { idOf, rowsOf, type Values } from '@/components/kolt-form/record-values'
import type { FieldValue, FormDataRecord, SavedFormRecord, SubformRowValue } from '@/components/kolt-form/types'
import { isEqual } from '@/submit/comparing'

type Stored = Pick<FormDataRecord, 'formElements'>

/** A record may leave out empty fields. */
const findStoredValue = (values: readonly FieldValue[], un: string): FieldValue =>
  values.find((value) => value.un === un) ?? { un, sv: null, rv: null }
const isUserField = ({ un }: { un: string }) => un !== 'id' && un !== 'row_no'
const isChanged = (now: Values[number], before: readonly FieldValue[]) => {
  const { sv, rv } = findStoredValue(before, now.un)
  return isUserField(now) && !isEqual([now.sv, now.rv], [sv, rv])
}

/** The names of the fields that differ between a draft and the record; cells of stored rows as "table.row.column". */
export function findChangedFields({ formElements }: SavedFormRecord, record: Partial<Stored>): string[] {
  const stored = record.formElements ?? []
  return (formElements as Values).flatMap((value) => {
    const { un, rv } = value
    if (!rv?.selectDatas) return isChanged(value, stored) ? [un] : []
    const storedCells = new Map(rowsOf(record, un).map((row) => [idOf(row), row.formElements]))
    return (rv.selectDatas as SubformRowValue[]).flatMap((row) => {
      const cells = storedCells.get(idOf(row))
      return cells ? row.formElements.filter((cell) => isChanged(cell, cells)).map((cell) => `${un}.${idOf(row)}.${cell.un}`) : []
    })
  })
}

/**
 * Reconstructs the record on which a draft was based. Fields that its user has changed get their value of `now`, so that they don't count
 * as changed by others.
 */
export function reconstructDraftBase(
  draft: Stored,
  now: Stored,
  isChangedByUser: (name: string, field: string) => boolean,
): FormDataRecord {
  const formElements = draft.formElements.map((value): FieldValue => {
    const { un, rv } = value
    const stored = findStoredValue(now.formElements, un)
    if (!rv?.selectDatas) return isChangedByUser(un, un) ? stored : value
    const currentRows = new Map(rowsOf(now, un).map((row) => [idOf(row), row]))
    const deleted = ((rv.deleteDatas ?? []) as SubformRowValue[]).flatMap((row) => currentRows.get(idOf(row)) ?? [])
    const remainingRows = rowsOf(draft, un)
      .filter(idOf)
      .flatMap((row) => {
        const id = idOf(row)
        const cells = currentRows.get(id)?.formElements
        const isCellChangedByUser = (cell: FieldValue) => isUserField(cell) && isChangedByUser(`${un}.${id}.${cell.un}`, `${un}.${cell.un}`)
        // A row that others have deleted is kept as a new one if the user has changed it.
        if (!cells) return row.formElements.some(isCellChangedByUser) ? [] : row
        return {
          ...row,
          formElements: row.formElements.map((cell) => (isCellChangedByUser(cell) ? findStoredValue(cells, cell.un) : cell)),
        }
      })
    return { un, sv: null, rv: { selectDatas: [...remainingRows, ...deleted] } }
  })
  return { formElements }
}
