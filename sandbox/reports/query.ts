/*
 * Filters, groups and sorts tables held in memory, following the conditions and settings that the
 * report requests carry. Column names are first resolved to positions, and cells are then read by
 * position. The operations leave the given table unchanged and return a table themselves, so they
 * can be chained; without conditions or sort keys the result is the given object itself.
 */
import type { GatherColumnSetting, ReportSort, ReportWhereCondition, SubTotalSetting } from '../../src/http/groups/report'
import { refuse } from '../core'

/** A value as it is stored; choices as their key. */
export type Value = string | number | null
export interface Column {
  name: string
  /**
   * NUMBER makes sorting numeric; columns of the other types are sorted by their displayed text.
   */
  type: 'TEXT' | 'NUMBER' | 'DATE' | 'DATETIME' | 'STAFF' | 'DEP' | 'PULL_DOWN'
  /** Key → displayed text of a choice. */
  labels?: Record<string, string>
}
/**
 * `row[i]` belongs to `columns[i]`, so a row needs one cell per column in the same order, with
 * null for an empty one.
 */
export interface Table {
  columns: Column[]
  rows: Value[][]
}

const columnIndex = ({ columns }: Table, column: string): number => {
  const index = columns.findIndex(({ name }) => name === column)
  return index < 0 ? refuse(`报表中没有「${column}」列`) : index
}

export const displayedText = ({ labels }: Column, value: Value): string | null =>
  value === null ? null : (labels?.[value] ?? String(value))

/** People and departments are sent as the selected records, choices as keys. */
function conditionValues({ compareType, postColumn: { columnValue } }: ReportWhereCondition): string[] {
  // A selection of people or departments arrives as a JSON list of records and is reduced to
  // names, because the rows hold names. Text without a leading '[' is taken as one plain value.
  const text = String(columnValue)
  if (text.startsWith('[') && ['STAFF', 'ORG', 'DEP', 'POST'].includes(compareType))
    return (JSON.parse(text) as { name: string }[]).map(({ name }) => name)
  // The choice 'placed,sent' becomes two values, and a row matches if it has either.
  return ['PULL_DOWN', 'CHECKBOX', 'CASCADE_SELECT'].includes(compareType) ? text.split(',') : [text]
}

function matches(value: Value, condition: ReportWhereCondition): boolean {
  const { compareOperator, compareType, postColumn } = condition
  // 'NULL' asks for empty cells, anything else for filled ones. This has to precede the null check
  // below, which would reject empty cells.
  if (compareOperator === 'IS') return (value === null) === (postColumn.columnValue === 'NULL')
  // Negating the positive test makes an empty cell pass: null EQUALS 'x' is false, so null
  // NOT_EQUALS 'x' is true. With several values, the cell must equal none of them.
  if (compareOperator === 'NOT_EQUALS') return !matches(value, { ...condition, compareOperator: 'EQUALS' })
  if (compareOperator === 'NOT_CONTAINS') return !matches(value, { ...condition, compareOperator: 'CONTAINS' })
  if (value === null) return false
  const isNumber = compareType === 'NUMBER'
  const values = conditionValues(condition)
  if (compareOperator === 'CONTAINS') return values.some((it) => String(value).includes(it))
  if (compareOperator === 'EQUALS') return values.some((it) => (isNumber ? Number(it) === value : it === String(value)))
  // Outside numbers the order is that of strings, which suits dates written year first with padded
  // months and days. Only the first value counts.
  const [own, other] = isNumber ? [Number(value), Number(values[0])] : [String(value), values[0]!]
  return {
    GATHER_THAN: own > other,
    GATHER_THAN_EQUALS: own >= other,
    LESS_THAN: own < other,
    LESS_THAN_EQUALS: own <= other,
  }[compareOperator]
}

/** Conditions are joined from left to right. */
export function filterRows(table: Table, conditions: ReportWhereCondition[]): Table {
  // Resolved before any row is looked at, so an unknown column is refused even for an empty table.
  const columnIndexes = conditions.map(({ preColumn }) => columnIndex(table, preColumn.columnUniqueName))
  const matchesAll = (row: Value[]) =>
    conditions.reduce((isMatch, condition, i) => {
      // The connector between two conditions is stored on the earlier one. AND has no precedence
      // over OR: with A true, B false and C false, `A OR B AND C` is (A OR B) AND C, so false.
      const operator = i ? conditions[i - 1]!.conditionConnOperator : 'AND'
      return operator === 'OR'
        ? isMatch || matches(row[columnIndexes[i]!]!, condition)
        : isMatch && matches(row[columnIndexes[i]!]!, condition)
    }, true)
  return conditions.length ? { ...table, rows: table.rows.filter(matchesAll) } : table
}

const round = (value: number, decimals: number) => Number(value.toFixed(decimals))

export function aggregate(values: Value[], by: GatherColumnSetting['aggregateFuncType']): number | null {
  const presentValues = values.filter((value) => value !== null)
  if (by === 'COUNT') return presentValues.length
  // Having nothing to aggregate gives null, which is kept apart from a sum of 0; COUNT has already
  // returned 0.
  if (!presentValues.length) return null
  const numbers = presentValues.map(Number)
  if (by === 'MAX' || by === 'MIN') return numbers.reduce((a, b) => Math[by === 'MAX' ? 'max' : 'min'](a, b))
  const sum = numbers.reduce((a, b) => a + b, 0)
  // Rounding removes binary noise: 0.1 + 0.2 sums to 0.3. An average divides by the present values
  // only, so 10, null and 5 give 7.5.
  return by === 'SUM' ? round(sum, 6) : round(sum / numbers.length, 2)
}

/** One row for each value of the merged columns, with the aggregated values of its rows. */
export function groupRows(table: Table, { mergeColumns = [], gatherColumns = [] }: SubTotalSetting): Table {
  // Without merge columns all rows share the key '[]' and form one total row; an empty table gives
  // no row at all.
  const groupColumns = mergeColumns.map(({ columnName }) => columnIndex(table, columnName))
  const valueColumns = gatherColumns.map(({ gatherColumn }) => columnIndex(table, gatherColumn.columnName))
  const groups = new Map<string, Value[][]>()
  for (const row of table.rows) {
    // JSON keeps null apart from 'null' and 'a,b' + 'c' apart from 'a' + 'b,c', which joined text
    // would mix up. The map keeps insertion order, so groups appear in the order of their first
    // rows.
    const key = JSON.stringify(groupColumns.map((index) => row[index]))
    const rows = groups.get(key)
    if (rows) rows.push(row)
    else groups.set(key, [row])
  }
  return {
    columns: [
      ...groupColumns.map((index) => table.columns[index]!),
      ...valueColumns.map((index): Column => ({ name: table.columns[index]!.name, type: 'NUMBER' })),
    ],
    rows: [...groups.values()].map((rows) => [
      ...groupColumns.map((index) => rows[0]![index]!),
      ...valueColumns.map((index, i) =>
        aggregate(
          rows.map((row) => row[index]!),
          gatherColumns[i]!.aggregateFuncType,
        ),
      ),
    ]),
  }
}

const { compare } = new Intl.Collator('zh')

/** The first column has priority; empty values come first in ascending order. */
export function sortRows(table: Table, sorts: ReportSort[]): Table {
  const keys = sorts.map(({ orderColumn, orderType }) => {
    const index = columnIndex(table, orderColumn)
    return { index, column: table.columns[index]!, direction: orderType === 'DESC' ? -1 : 1 }
  })
  const compareValues = (a: Value, b: Value, column: Column) => {
    // With only `a` empty this is 0 - 1 = -1, so `a` goes first; two empty cells tie. The caller
    // multiplies by the direction, which puts empty cells last in descending order.
    if (a === null || b === null) return Number(b === null) - Number(a === null)
    return column.type === 'NUMBER' ? Number(a) - Number(b) : compare(displayedText(column, a)!, displayedText(column, b)!)
  }
  const compareRows = (a: Value[], b: Value[]) => {
    for (const { index, column, direction } of keys) {
      const result = compareValues(a[index]!, b[index]!, column) * direction
      if (result) return result
    }
    // Rows equal in all keys keep their previous order, because `toSorted` is stable.
    return 0
  }
  return keys.length ? { ...table, rows: table.rows.toSorted(compareRows) } : table
}
