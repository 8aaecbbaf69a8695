import type { WasteOilAnswers } from '@/http/groups/wasteOil'

export const series = [
  { name: '平均单价', colour: '#5684ff', field: 'averageUnitPrice' },
  { name: '最高单价', colour: '#ffbd56', field: 'maximumUnitPrice' },
  { name: '最低单价', colour: '#ff5656', field: 'minimumUnitPrice' },
] as const

/** So many days are seen at once. */
export const visibleDays = 7

export interface Trend {
  days: string[]
  /** Of each series, from 0 at the lowest line to 1 at the highest; a day without a price has none. */
  lines: (number | undefined)[][]
  values: (number | undefined)[][]
  /** What stands at the axis, from the top. */
  axisLabels: number[]
}

/** 0 stands for none. */
const priceOf = (value?: number) => Number(value) || undefined

/** Days as they came, and round figures at the axis. */
export function trendOf(found: WasteOilAnswers['getNinetyDayOrderStatistics'] | null): Trend {
  const answer = found ?? {}
  const days = Object.keys(answer)
  const values = series.map(({ field }) => days.map((day) => priceOf(answer[day]?.[field])))
  const all = values.flat().filter((value) => value !== undefined)
  const [least, most] = all.length ? [Math.min(...all), Math.max(...all)] : [0, 0]
  const step = [1, 2, 5, 10, 20, 50, 100, 200, 500, 1000, 2000, 5000].find((it) => it * 5 >= most - least + it * 0.5) ?? 10_000
  const low = Math.floor(least / step) * step
  const high = Math.max(low + step, Math.ceil(most / step) * step)
  const axisLabels = Array.from({ length: Math.round((high - low) / step) + 1 }, (_, i) => high - i * step)
  return {
    days,
    values,
    axisLabels,
    lines: values.map((line) => line.map((value) => (value === undefined ? value : (value - low) / (high - low)))),
  }
}
