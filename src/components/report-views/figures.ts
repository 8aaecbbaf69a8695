import { shownText } from '@/components/report-table/cells'
import type { Indicator } from '@/http/groups/report'
import type { TableColumn } from '@/static/mixins/table'
import { isDecimal, numAdd } from '@/utils/decimal'

const units = { TEN_THOUSAND: [4, '万'], A_HUNDRED_MILLION: [8, '亿'] } as const

/** Codes with leading zeros aren't numbers. */
const isNumber = (value: unknown) => (value ?? '') === '' || /^-?(0|[1-9]\d*)(\.\d+)?$/.test(String(value))

/** Shows 0, unlike other tables: here it differs from a missing value. */
export const figureFormat = (key: string): Pick<TableColumn, 'format' | 'formatArr'> => ({
  format: (row) => shownText(row[key]),
  formatArr: [key],
})

/** Right-aligns columns that contain only numbers: older reports don't send column types. */
export const figureColumn = (column: TableColumn & { key: string }, rows: Record<string, unknown>[]): TableColumn => ({
  ...column,
  ...figureFormat(column.key),
  tdStyle: { textAlign: rows.every((row) => isNumber(row[column.key])) ? 'right' : 'left' },
})

/** Large figures in the unit set in the report, cut to two decimals: rounding could make them look larger. */
export function figureText({ data, showUnit }: Pick<Indicator, 'data' | 'showUnit'>): string {
  const given = String(data ?? '-')
  const text = /\.\d+e|\de\+/i.test(given) && isDecimal(given) ? numAdd.numToStr(given) : given
  const [places, unit] = units[showUnit as keyof typeof units] ?? []
  if (!places || !(Number(data) >= 10 ** places) || /e/i.test(text)) return text
  const [integer = '', fraction = ''] = text.split('.')
  const decimals = (integer.slice(-places) + fraction).replace(/0+$/, '')
  const shown = decimals.length > 2 ? decimals.slice(0, 2).replace(/0+$/, '') || '00' : decimals
  return `${integer.slice(0, -places)}${shown && '.'}${shown}${unit}`
}
