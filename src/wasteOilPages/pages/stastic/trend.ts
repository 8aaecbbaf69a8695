import type { WasteOilResponses } from '@/http/groups/wasteOil'

export const series = [
  { name: '平均单价', colour: '#5684ff', field: 'averageUnitPrice' },
  { name: '最高单价', colour: '#ffbd56', field: 'maximumUnitPrice' },
  { name: '最低单价', colour: '#ff5656', field: 'minimumUnitPrice' },
] as const

/** Number of days that are visible at once. */
export const visibleDays = 7

export interface Trend {
  days: string[]
  /** By series, from 0 at the lowest axis value to 1 at the highest; undefined without a price. */
  lines: (number | undefined)[][]
  values: (number | undefined)[][]
  /** From top to bottom. */
  axisLabels: number[]
}

/** The server sends 0 for no price. */
const priceOf = (value?: number) => Number(value) || undefined

/** Keeps the order of the days, and rounds the axis values. */
export function trendOf(found: WasteOilResponses['getNinetyDayOrderStatistics'] | null): Trend {
  const pricesByDay = found ?? {}
  const days = Object.keys(pricesByDay)
  const values = series.map(({ field }) => days.map((day) => priceOf(pricesByDay[day]?.[field])))
  const all = values.flat().filter((value) => value !== undefined)
  const [minPrice, maxPrice] = all.length ? [Math.min(...all), Math.max(...all)] : [0, 0]
  const step = [1, 2, 5, 10, 20, 50, 100, 200, 500, 1000, 2000, 5000].find((it) => it * 5 >= maxPrice - minPrice + it * 0.5) ?? 10_000
  const low = Math.floor(minPrice / step) * step
  const high = Math.max(low + step, Math.ceil(maxPrice / step) * step)
  const axisLabels = Array.from({ length: Math.round((high - low) / step) + 1 }, (_, i) => high - i * step)
  return {
    days,
    values,
    axisLabels,
    lines: values.map((line) => line.map((value) => (value === undefined ? value : (value - low) / (high - low)))),
  }
}
