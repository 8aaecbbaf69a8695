import type { CSSProperties } from 'vue'
import { isRecord } from '@/utils/clone'
import { isDecimal, sumBigNumber, sumColumn } from '@/utils/decimal'

/** A row of a table: any record. The table writes `checked` on it. */
export type TableRow = Record<string, any>

/** So many letters hold the name of an enterprise in one line. */
export const nameLetters = 14

export interface TableColumn {
  /** The row field that the column shows. */
  key?: string
  title?: string
  /** Decides the text of the cell in place of `key`. */
  format?: (row: TableRow) => unknown
  /** Where the column's number lies inside a row, for the total of a column with `format`. */
  formatArr?: string[]
  /** Pixels. */
  width?: number
  /** Without a width: the column takes what its content needs, up to so many letters in a line. */
  letters?: number
  units?: string
  /** "right" puts the unit after the content. */
  unitsPosition?: string
  /** The content is a list of file ids, joined by ",". */
  showImg?: boolean
  hide?: boolean
  required?: boolean
  color?: string
  tdStyle?: CSSProperties
  /** The footer holds the column's sum, with `fixedLen` decimals. */
  total?: boolean
  fixedLen?: number | string
  /** The sum is rounded at its end; that of a form is at every addition, as on the server. */
  roundedOnce?: boolean
  removePointZero?: boolean
  /** Every number of the column shows that many, so that they stand under each other. */
  decimals?: number
  /** The unique name of the form element behind the column. */
  un?: string
  /** 1 descending, 2 ascending, 3 not sorted. */
  asc?: number
  /** On the first column: what tells the rows apart. */
  rowKey?: (row: TableRow, index: number) => PropertyKey
  [more: string]: unknown
}

/** Nothing in place of a request asks for the usual order. */
export interface SortRequest {
  un: string
  /** Ascending. */
  asc: boolean
}

export function withUnit(text: string, { units, unitsPosition }: Pick<TableColumn, 'units' | 'unitsPosition'>): string {
  if (!units || text === '' || text === '-') return text
  return unitsPosition === 'right' ? text + units : units + text
}

/** A missing value, and 0, reads "-", and an entry of an enumeration by its name. */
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

/** The sum of a column over all rows, written as its cells are; texts have none. */
export function columnTotal(rows: readonly TableRow[], column: TableColumn): string {
  if (!column.total) return ''
  const values = rows.map((row) => numberOf(row, column))
  const filled = values.filter((value) => (value ?? '') !== '')
  if (filled.length && !filled.some(isDecimal)) return ''
  const decimals = Number(column.fixedLen) || 0
  const sum = column.roundedOnce ? sumBigNumber(sumColumn(values), 0, decimals) : sumColumn(values, decimals)
  return withUnit(column.removePointZero && sum.includes('.') ? sum.replace(/\.?0+$/, '') : sum, column)
}
