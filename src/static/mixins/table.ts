import type { CSSProperties } from 'vue'
import { isRecord } from '@/utils/clone'
import { isDecimal, sumBigNumber, sumColumn } from '@/utils/decimal'

/** A row of a table: any record. The table sets `checked` on it. */
export type TableRow = Record<string, any>

/** Enough for the name of an enterprise in one line. */
export const nameLetters = 14

export interface TableColumn {
  /** The row field that the column shows. */
  key?: string
  title?: string
  /** Returns the cell's content, instead of `key`. */
  format?: (row: TableRow) => unknown
  /** Path to the column's number in a row, for the total of a column with `format`. */
  formatArr?: string[]
  /** Pixels. */
  width?: number
  /** Without `width`: the column is as wide as its content, with at most this many letters per line. */
  letters?: number
  units?: string
  /** "right" puts the unit after the content. */
  unitsPosition?: string
  /** The content is a comma-separated list of file ids. */
  showImg?: boolean
  hide?: boolean
  required?: boolean
  color?: string
  tdStyle?: CSSProperties
  /** The footer shows the column's total, with `fixedLen` decimals. */
  total?: boolean
  fixedLen?: number | string
  /** Rounds only the final total. In forms every addition is rounded, as on the server. */
  roundedOnce?: boolean
  removePointZero?: boolean
  /** Decimals of every number in the column, so that the decimal points are aligned. */
  decimals?: number
  /** The unique name of the form element behind the column. */
  un?: string
  /** 1 descending, 2 ascending, 3 not sorted. */
  asc?: number
  /** On the first column: a row's key. */
  rowKey?: (row: TableRow, index: number) => PropertyKey
  [more: string]: unknown
}

/** `null` instead of a request restores the default order. */
export interface SortRequest {
  un: string
  /** Ascending. */
  asc: boolean
}

export function withUnit(text: string, { units, unitsPosition }: Pick<TableColumn, 'units' | 'unitsPosition'>): string {
  if (!units || text === '' || text === '-') return text
  return unitsPosition === 'right' ? text + units : units + text
}

/** Without `format`, a missing value and 0 are shown as "-". An entry of an enumeration is shown by its name. */
export function cellText(row: TableRow, column: TableColumn): string {
  const value = column.format ? column.format(row) : (column.key && row[column.key]) || '-'
  const text = String((isRecord(value) ? (value.name ?? '-') : value) ?? '')
  const isNumber = column.decimals !== undefined && /^-?\d+(\.\d+)?$/.test(text)
  return withUnit(isNumber ? sumColumn([text], column.decimals) : text, column)
}

/** The file ids of a picture cell. */
export const cellPictures = (row: TableRow, column: TableColumn): string[] => {
  const text = cellText(row, { ...column, units: '' })
  return text === '-' ? [] : text.split(',').filter(Boolean)
}

function numberOf(row: TableRow, { format, formatArr, key }: TableColumn): unknown {
  if (!format) return key && row[key]
  return formatArr?.reduce<any>((part, name) => part?.[name], row)
}

/** The total of a column over all rows, formatted like its cells; empty for texts. */
export function columnTotal(rows: readonly TableRow[], column: TableColumn): string {
  if (!column.total) return ''
  const values = rows.map((row) => numberOf(row, column))
  const filled = values.filter((value) => (value ?? '') !== '')
  if (filled.length && !filled.some(isDecimal)) return ''
  const decimals = Number(column.fixedLen) || 0
  const sum = column.roundedOnce ? sumBigNumber(sumColumn(values), 0, decimals) : sumColumn(values, decimals)
  return withUnit(column.removePointZero && sum.includes('.') ? sum.replace(/\.?0+$/, '') : sum, column)
}
