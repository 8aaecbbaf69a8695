/*
 * Merges rows that others have saved into the table the user is editing, and names beforehand what
 * the user stands to lose. The server's `newer` and `before` rows are first turned into table
 * rows, so that the functions of merged-rows can match them with the user's rows by saved id.
 * Those functions only compute; `assignIds` and `mergeNewer` write to the table. Ids have to be
 * assigned before a merge: a stored row that still counts as new has no id to match, so its saved
 * copy would be added as a second row.
 */
import { toTableRow } from '../build'
import { positionKey } from '../input-log'
import type { OverwrittenValue } from '../form-types'
import type { SubformRow, SubformRowValue } from '../types'
import { findOverwrittenCells, mergeRows, findDeletedRows } from './merged-rows'
import { calculateRow } from './row-follow-ups'
import { keyOf, numberRows } from './subform-rows'
import type { TableRows } from './table-rows'

const asRows = ({ item }: TableRows, values: SubformRowValue[]): SubformRow[] => values.map((row) => toTableRow(item, row))

/** Gives new rows the ids with which they were saved, by row key. */
export function assignIds(rows: TableRows, ids: Map<string, string>): void {
  const withId = (row: SubformRow): SubformRow => {
    const id = ids.get(keyOf(row))
    // `isNew: false` matters as much as the id, because rows marked as new are matched with
    // nothing.
    return id ? { ...row, id: { ...row.id!, isNew: false, formElements: { un: 'id', sv: id, rv: id } } } : row
  }
  rows.set(rows.list.map(withId))
}

const nameOf = ({ columns }: TableRows, row: SubformRow, index: number): string => {
  const name = columns.find(({ un, hide }) => un !== 'row_no' && !hide)?.un ?? ''
  // An empty or zero value also falls back to the position: index 2 gives "第 3 行".
  return String(row[name]?.formElements.rv || `第 ${index + 1} 行`)
}

/** The names of rows that the user has changed and others have deleted since `before`. */
export function namesOfDeletedRows(rows: TableRows, list: SubformRow[], newer: SubformRowValue[], before: SubformRowValue[]): string[] {
  const deletedRows = findDeletedRows(list, asRows(rows, newer), asRows(rows, before), rows.columnMap)
  return deletedRows.map((row) => nameOf(rows, row, list.indexOf(row)))
}

/** The cells that others have changed since `before`, and whose values the user has replaced. */
export function replacedCells(
  rows: TableRows,
  list: SubformRow[],
  newer: SubformRowValue[],
  before: SubformRowValue[],
): OverwrittenValue[] {
  const newerRows = asRows(rows, newer)
  // The newer rows are built afresh here, so the user's row key is looked up by saved id; a row
  // the user has deleted has none.
  const keys = new Map(list.map((row) => [row.id?.formElements.sv, keyOf(row)]))
  return findOverwrittenCells(list, newerRows, asRows(rows, before), rows.columnMap).flatMap(({ row, value }) => {
    const column = rows.columnMap[value.un]!
    const isCalculated = rows.form.inputLog.isCalculated(positionKey(value.un, keys.get(row.id?.formElements.sv)))
    return isCalculated || column.hide ? [] : { row: nameOf(rows, row, newerRows.indexOf(row)), title: column.title, value }
  })
}

/** Merges the changes by others since `before`. */
export function mergeNewer(rows: TableRows, newer: SubformRowValue[], before: SubformRowValue[]): void {
  const { list, columnMap, form, item } = rows
  const merged = mergeRows(list, asRows(rows, newer), asRows(rows, before), columnMap, form.inputLog)
  // Replaces the list: if the user deleted rows 2 and 3 and others deleted 3 as well, only 2
  // remains.
  rows.deleted = merged.deleted
  // The rows must be in place before the loop, since `calculateRow` finds them by key.
  rows.set(numberRows(merged.rows))
  for (const [key, { changes, mayFill }] of merged.changesByRow) {
    for (const column of changes.map(({ un }) => columnMap[un]!)) {
      // In rows taken over whole, `mayFill` refuses every target, so formulas leave their stored
      // values alone.
      calculateRow(rows, column, key, mayFill)
      if (column.needComputed) form.pageComputed(column, key)
    }
  }
  const remainingKeys = new Set(merged.rows.map(keyOf))
  // A vanished row leaves no changed cell to start a computation, so one is requested for the
  // whole table. `list` still holds the rows from before the merge.
  if (rows.isComputed && list.some((row) => !remainingKeys.has(keyOf(row)))) form.pageComputed(item, undefined, true)
}
