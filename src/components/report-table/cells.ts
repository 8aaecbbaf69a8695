import type { ConditionalFormatRule, NumberFormat, ReportCell } from '@/http/groups/report'
import { addKbMark, isDecimal, numAdd, sumBigNumber } from '@/utils/decimal'

const formats: Record<string, (value: string) => string> = {
  '1': (value) => numAdd.numToStr(value).replace(/\..*/, ''),
  '1.0': (value) => sumBigNumber(value, 0, 1),
  '1.00': (value) => sumBigNumber(value, 0, 2),
  '1,000': (value) => addKbMark(value, 0),
  '1,000.0': (value) => addKbMark(value, 1),
  '1,000.00': (value) => addKbMark(value, 2),
}

/** For counts, whatever the format of the counted column. */
export const countFormat: NumberFormat = { columnName: '', columnType: 'NUMBER', format: '1' }

/** All numbers of the column get the same number of decimals. */
export const setsDecimals = (format?: NumberFormat): boolean => format?.columnType === 'NUMBER' && Boolean(formats[format.format ?? ''])

/** An empty text means no value, not 0. */
export const valueIn = <T extends string | number>(value: T | null | undefined): T | null => (value === '' ? null : (value ?? null))

/** Formats a value with its column's number format. */
export function shownText(given: string | number | null | undefined, format?: NumberFormat): string {
  const value = valueIn(given)
  if (value === null) return '-'
  const text = String(value)
  const isFormatted = format?.columnType === 'NUMBER' && format.format && isDecimal(value)
  const shown = isFormatted ? (format.amountSymbol ?? '') + (formats[format.format!]?.(text) ?? text) : text
  return shown.replace(/[\r\n]/g, '')
}

/** The exact total of a column, with the decimals of its format or with two. */
export const totalText = (total: string, format?: NumberFormat): string =>
  shownText(setsDecimals(format) ? total : sumBigNumber(total, 0, 2), format)

type Compared = string | number
/** Texts compare character by character; an empty cell counts as 0. */
const compares =
  (holds: (cell: Compared, value: Compared) => boolean) =>
  (cell: string | null, value: string, isNumber: boolean): boolean =>
    isNumber || !cell ? holds(Number(cell), Number(value)) : holds(cell, value)

const equals = (cell: string | null, value: string, isNumber: boolean): boolean =>
  isNumber ? Boolean(cell) && Number(cell) === Number(value) : cell === value

const operators: Partial<Record<string, (cell: string | null, value: string, isNumber: boolean) => boolean>> = {
  CONTAINS: (cell, value) => Boolean(cell?.includes(value)),
  NOT_CONTAINS: (cell, value) => Boolean(cell) && !cell!.includes(value),
  EQUALS: equals,
  NOT_EQUALS: (...values) => !equals(...values),
  GATHER_THAN: compares((cell, value) => cell > value),
  GATHER_THAN_EQUALS: compares((cell, value) => cell >= value),
  LESS_THAN: compares((cell, value) => cell < value),
  LESS_THAN_EQUALS: compares((cell, value) => cell <= value),
}

/** Copies a record without its prototype, so that a column named "constructor" finds no inherited value. */
export const byName = <T extends object>(record: T): T => Object.assign(Object.create(null), record)

/** Leaves out rules that have lost their column. */
export function rulesByColumn(rules: ConditionalFormatRule[]): Record<string, ConditionalFormatRule[]> {
  const byColumn = byName<Record<string, ConditionalFormatRule[]>>({})
  for (const rule of rules) if (rule?.conditionPatternColumn) (byColumn[rule.conditionPatternColumn.columnName] ??= []).push(rule)
  return byColumn
}

/** A cell's colour by the conditional formats of its column; the last match wins. */
export const colourOf = ({ columnValue }: Pick<ReportCell, 'columnValue'>, rules: ConditionalFormatRule[] = []): string | undefined =>
  rules.findLast(({ conditionPatternColumn, conditionPatternCompare, conditionPatternValue }) =>
    operators[conditionPatternCompare]?.(
      columnValue === null || columnValue === undefined ? null : String(columnValue),
      String(conditionPatternValue ?? ''),
      conditionPatternColumn?.columnType === 'NUMBER',
    ),
  )?.showColor
