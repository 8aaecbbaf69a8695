import { newRowKey } from '../build'
import { isSystemField, retAutoNumber, sameFieldValue } from '../formUtils'
import type { FieldValue, SubformCell, SubformColumn, SubformRow } from '../types'

/** The table also stores `checked` and `rowColor` in a row. */
const cellsOf = (row: SubformRow): SubformCell[] => Object.values(row).filter((cell) => cell?.formElements)

/** The key of a row stays the same while the form is open; its index may change. */
export function keyOf(row: SubformRow): string {
  for (const un in row) if (row[un]?.rowNoId) return row[un].rowNoId
  return ''
}

export const valuesOf = (row: SubformRow): FieldValue[] => cellsOf(row).map(({ formElements }) => formElements)

/** Numbers the rows by their index, starting at `from`. */
export const numberRows = (rows: SubformRow[], from = 0): SubformRow[] =>
  rows.map((row, i) => {
    const number = i + 1
    if (i < from || !row.row_no || Number(row.row_no.formElements.rv) === number) return row
    return { ...row, row_no: { ...row.row_no, formElements: { un: 'row_no', sv: JSON.stringify({ rowNo: number }), rv: number } } }
  })

/** The row with these values, and the names of the changed columns. */
export function withValues(row: SubformRow, values: FieldValue[]): { row: SubformRow; changed: string[] } {
  const next = { ...row }
  const changed: string[] = []
  for (const value of values) {
    const { un } = value
    const cell = row[un]
    if (!cell || un === 'row_no' || isSystemField(un) || sameFieldValue(cell.formElements, value)) continue
    next[un] = { ...cell, changed: true, formElements: value }
    changed.push(un)
  }
  return { row: next, changed }
}

/** Adds missing cells: the form may have new columns since the row was saved. */
export function withColumns(row: SubformRow, columns: SubformColumn[]): SubformRow {
  const [like] = cellsOf(row)
  const missing = columns.filter(({ un }) => !row[un])
  if (!like || !missing.length) return row
  const cells = missing.map(({ un, default: start }) => [
    un,
    { ...like, un, changed: true, formElements: { un, sv: null, rv: null, ...start } },
  ])
  return { ...row, ...Object.fromEntries(cells) }
}

/** The next number of an auto-number column; `undefined` if it would be too long. */
function nextNumber({ un, elementConfig, default: start }: SubformColumn, rows: SubformRow[]): string | undefined {
  if (elementConfig.el || !elementConfig.numbering_rule) return ''
  const { success, info } = retAutoNumber(elementConfig.numbering_rule, un, start?.rv, rows)
  return success ? info : undefined
}

/**
 * A new row with the default values, or with `given` ones that differ. If an auto-number column has no next number, there is no row, and
 * `refused` is that column.
 */
export function newRow(
  subformUn: string,
  columns: SubformColumn[],
  rows: SubformRow[],
  given: FieldValue[] = [],
  startsEmpty = false,
): { row?: SubformRow; refused?: SubformColumn } {
  const rowNoId = newRowKey(subformUn)
  const row: SubformRow = {}
  for (const column of columns) {
    const { un, elementName } = column
    let { sv = null, rv = null } = startsEmpty ? {} : (column.default ?? {})
    if (elementName === 'auto_number') {
      const number = nextNumber(column, rows)
      if (number === undefined) return { refused: column }
      sv = rv = number
    } else if (un === 'row_no' || isSystemField(un)) sv = rv = null
    else {
      const own = given.find((value) => value.un === un)
      if (own && !sameFieldValue(own, { sv, rv })) ({ sv, rv } = own)
    }
    row[un] = { un, changed: true, isNew: true, rowNoId, formElements: { un, sv, rv } }
  }
  return { row }
}

/** Finds rows with equal values in the columns that should differ: each group has a colour, by row key. */
export function repeated(rows: SubformRow[], columns: SubformColumn[]): Map<string, number> {
  const names = columns.filter(({ funcInfo }) => funcInfo.duplicateCheck).map(({ un }) => un)
  const textOf = (sv: unknown) => (sv !== null && typeof sv === 'object' ? JSON.stringify(sv) : String(sv ?? ''))
  const groups: Record<string, string[]> = Object.create(null)
  if (names.length) for (const row of rows) (groups[names.map((un) => textOf(row[un]?.formElements.sv)).join('--')] ??= []).push(keyOf(row))
  const colours = new Map<string, number>()
  Object.values(groups)
    .filter((keys) => keys.length > 1)
    .forEach((keys, colour) => keys.forEach((key) => colours.set(key, colour)))
  return colours
}
