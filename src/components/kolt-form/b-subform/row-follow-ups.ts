import { findChanges } from '../changes'
import { isEmpty } from '../collected-values'
import { linkedValues } from '../formula'
import type { AnyElement, WriteExtra, WriteOrigin } from '../form-types'
import { positionKey } from '../input-log'
import { requestsCausedBy } from '../origins'
import { noteQuoted } from '../quotes'
import type { SubformColumn, SubformRow } from '../types'
import { keyOf, valuesOf, withValues } from './subform-rows'
import type { TableRows } from './table-rows'

/** Starts what depends on a changed cell: quotes, computations and formulas. */
export function startCellFollowUps(
  rows: TableRows,
  column: SubformColumn,
  key: string,
  origin: WriteOrigin,
  { quote, mayFill }: WriteExtra = {},
): void {
  const requests = requestsCausedBy(origin, column, quote)
  if (requests.quote) rows.form.addQuote(column, key)
  if (requests.dependents && column.needComputed) rows.form.pageComputed(column, key)
  calculateRow(rows, column, key, mayFill)
}

/**
 * Starts what depends on the cells of a new row. From default values, formulas fill only empty cells, and from a 0 none: it may be an amount
 * without a price.
 */
export function startRowFollowUps(rows: TableRows, row: SubformRow, extra: WriteExtra): void {
  const { columns, columnMap } = rows
  const defaultCells = Object.fromEntries(columns.map(({ un, default: it }) => [un, { formElements: { un, sv: null, rv: null, ...it } }]))
  const prefilledFields = new Set(findChanges(valuesOf(row), defaultCells, { fields: columnMap }).map(({ un }) => un))
  const isBlank = (un: string) => isEmpty(row[un]?.formElements.sv)
  for (const { un, sv } of valuesOf(row)) {
    const column = columnMap[un]
    if (prefilledFields.has(un)) noteQuoted(row[un]!.formElements)
    const mayFill = (target: string) => (isBlank(target) ? Number(sv) !== 0 : prefilledFields.has(un) && !prefilledFields.has(target))
    if (column && (!isEmpty(sv) || un === 'row_no')) startCellFollowUps(rows, column, keyOf(row), 'quote', { ...extra, mayFill })
  }
}

/** Fills the number columns that a formula links with this one, in the same row, and returns their names. */
export function calculateRow(rows: TableRows, column: SubformColumn, key: string, mayFill = (_un: string): boolean => true): string[] {
  const filled: string[] = []
  const valueIn = (field: AnyElement) => ('isChild' in field ? rows.find(key)?.[field.un] : field)?.formElements.rv
  for (const { target, text } of linkedValues(column, rows.numberElements, valueIn)) {
    const row = rows.find(key)
    if (!row || !mayFill(target.un)) continue
    filled.push(target.un)
    const next = withValues(row, [{ un: target.un, sv: text, rv: text }])
    if (!next.changed.length) continue
    rows.form.inputLog.noteRecalculated([positionKey(target.un, key)], true)
    rows.list = rows.list.with(rows.list.indexOf(row), next.row)
    if (target.needComputed) rows.form.pageComputed(target, key)
  }
  return filled
}
