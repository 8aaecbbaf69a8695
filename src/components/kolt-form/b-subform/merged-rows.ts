import { findChanges, findOverwrittenValues, findWritableChanges } from '../changes'
import { isSystemField } from '../formUtils'
import type { InputLog } from '../input-log'
import type { FieldValue, SubformColumn, SubformRow } from '../types'
import { keyOf, valuesOf } from './subform-rows'

type Columns = Record<string, SubformColumn>

/** The id of a saved row. */
const idOf = ({ id }: SubformRow): string => (id && !id.isNew ? String(id.formElements.sv ?? '') : '')
const byId = (rows: SubformRow[]) => new Map(rows.map((row) => [idOf(row), row]))

/** The rows that the user has changed and others have deleted since `before`. */
export function findDeletedRows(rows: SubformRow[], newer: SubformRow[], before: SubformRow[], columns: Columns): SubformRow[] {
  const [newerById, beforeById] = [byId(newer), byId(before)]
  const isChanged = (row: SubformRow) => {
    const old = beforeById.get(idOf(row))
    // Values that the server computes don't count as changes.
    return !old || findChanges(valuesOf(row), old, { fields: columns }).some(({ un }) => !columns[un]!.elementConfig.el)
  }
  return rows.filter((row) => idOf(row) && !newerById.has(idOf(row)) && isChanged(row))
}

/** The values that others have changed since `before`, and that the user has replaced, or deleted with the row. */
export function findOverwrittenCells(
  rows: SubformRow[],
  newer: SubformRow[],
  before: SubformRow[],
  fields: Columns,
): { row: SubformRow; value: FieldValue }[] {
  const [beforeById, ownById] = [byId(before), byId(rows)]
  return newer.flatMap((row) => {
    const [rowBefore, ownRow] = [beforeById.get(idOf(row)), ownById.get(idOf(row))]
    if (!rowBefore) return []
    const overwritten = ownRow
      ? findOverwrittenValues(valuesOf(row), ownRow, { fields, sent: valuesOf(rowBefore) })
      : findChanges(valuesOf(row), rowBefore, { fields })
    return overwritten.filter(({ un }) => !fields[un]!.elementConfig.el).map((value) => ({ row, value }))
  })
}

/** The same row, to be stored as a new one. */
const asNewRow = (row: SubformRow): SubformRow =>
  Object.fromEntries(
    Object.entries(row).map(([un, cell]) => {
      if (!cell?.formElements) return [un, cell]
      const formElements = isSystemField(un) ? { un, sv: null, rv: null } : cell.formElements
      return [un, { ...cell, changed: true, isNew: true, formElements }]
    }),
  )

/** The row with these values; cells that then equal the saved ones count as unchanged. */
function withStored(row: SubformRow, stored: SubformRow, values: FieldValue[], fields: Columns): SubformRow {
  const next = { ...row }
  const { version } = stored
  for (const value of [...values, ...(version ? [version.formElements] : [])]) next[value.un] = { ...row[value.un]!, formElements: value }
  const changedFields = findChanges(valuesOf(stored), next, { fields }).map(({ un }) => un)
  for (const un of Object.keys(fields)) if (next[un]?.changed && !changedFields.includes(un)) next[un] = { ...next[un], changed: false }
  return next
}

export interface MergedRows {
  rows: SubformRow[]
  /** What to write into the rows because of changes by others, by row key. */
  changesByRow: Map<string, ReturnType<typeof findWritableChanges>>
  /** Ids of the stored rows that the user has deleted. */
  deleted: string[]
}

/** Merges the user's rows with a newer version of `before`. */
export function mergeRows(rows: SubformRow[], newer: SubformRow[], before: SubformRow[], fields: Columns, inputLog: InputLog): MergedRows {
  const [newerById, beforeById, ownById] = [byId(newer), byId(before), byId(rows)]
  const deletedRows = findDeletedRows(rows, newer, before, fields)
  const changesByRow: MergedRows['changesByRow'] = new Map()
  const addAllValues = (row: SubformRow) =>
    changesByRow.set(keyOf(row), { changes: valuesOf(row).filter(({ un }) => un in fields), mayFill: () => false })

  const added = new Map<string, SubformRow[]>()
  let idAbove = ''
  for (const row of newer) {
    const id = idOf(row)
    if (ownById.has(id)) idAbove = id
    else if (!beforeById.has(id)) {
      added.set(idAbove, [...(added.get(idAbove) ?? []), row])
      addAllValues(row)
    }
  }

  const merged = rows.flatMap<SubformRow>((row) => {
    const id = idOf(row)
    if (!id) return row
    const newerRow = newerById.get(id)
    if (!newerRow) {
      if (!deletedRows.includes(row)) return []
      addAllValues(row)
      return asNewRow(row)
    }
    const basis = { values: valuesOf(beforeById.get(id) ?? {}), since: 0, isNewer: true }
    const rowChanges = findWritableChanges(valuesOf(newerRow), row, { fields, inputLog, row: keyOf(row) }, basis)
    changesByRow.set(keyOf(row), rowChanges)
    return [withStored(row, newerRow, rowChanges.changes, fields), ...(added.get(id) ?? [])]
  })
  const deleted = [...beforeById.keys()].filter((id) => newerById.has(id) && !ownById.has(id))
  return { rows: [...(added.get('') ?? []), ...merged], changesByRow, deleted }
}
