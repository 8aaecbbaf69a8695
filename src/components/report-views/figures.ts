import { shownText } from '@/components/report-table/cells'
import type { Indicator } from '@/http/groups/report'
import type { TableColumn } from '@/static/mixins/table'
import { isDecimal, numAdd } from '@/utils/decimal'

const units = { TEN_THOUSAND: [4, '万'], A_HUNDRED_MILLION: [8, '亿'] } as const

/** Codes with zeros before them are none. */
const isNumber = (value: unknown) => (value ?? '') === '' || /^-?(0|[1-9]\d*)(\.\d+)?$/.test(String(value))

/** Tables show no 0; among the figures of a report it differs from a value that is missing. */
export const valueOf = (key: string): Pick<TableColumn, 'format' | 'formatArr'> => ({
  format: (row) => shownText(row[key]),
  formatArr: [key],
})

/** Numbers stand under each other by their last digit; reports of the first generation don't tell which columns hold them. */
export const figureColumn = (column: TableColumn & { key: string }, rows: Record<string, unknown>[]): TableColumn => ({
  ...column,
  ...valueOf(column.key),
  tdStyle: { textAlign: rows.every((row) => isNumber(row[column.key])) ? 'right' : 'left' },
})

/** Large figures in the unit that the report gives them, cut to two decimals: none looks larger than it is. */
export function figureText({ data, showUnit }: Pick<Indicator, 'data' | 'showUnit'>): string {
  const given = String(data ?? '-')
  const text = /\.\d+e|\de\+/i.test(given) && isDecimal(given) ? numAdd.numToStr(given) : given
  const [places, unit] = units[showUnit as keyof typeof units] ?? []
  if (!places || !(Number(data) >= 10 ** places) || /e/i.test(text)) return text
  const [whole = '', rest = ''] = text.split('.')
  const decimals = (whole.slice(-places) + rest).replace(/0+$/, '')
  const shown = decimals.length > 2 ? decimals.slice(0, 2).replace(/0+$/, '') || '00' : decimals
  return `${whole.slice(0, -places)}${shown && '.'}${shown}${unit}`
}
