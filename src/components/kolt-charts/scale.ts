import type { ChartPoint } from './points'

const divisions = 5

/** Rounds away from zero to a multiple of 5. */
const roundToFive = (value: number): number => Math.sign(value) * Math.ceil(Math.abs(value) / 5) * 5

/** Rounds up to an integer with two significant digits at most, for readability. */
function roundStep(step: number): number {
  const unit = 10 ** Math.max(0, Math.floor(Math.log10(step)) - 1)
  return Math.ceil(step / unit) * unit
}

/** Fractional values up to here get a finer scale: below a line of 5 they would look flat. */
export const fineScaleLimit = 2.5

/** The values of the grid lines from top to bottom; one of them is zero. */
export function getGridLines(values: number[]): number[] {
  const size = Math.max(...values.map(Math.abs))
  if (size && size <= fineScaleLimit && !values.every(Number.isInteger))
    return getGridLines(values.map((value) => value * 10)).map((line) => line / 10)
  const max = roundToFive(Math.max(0, ...values))
  const min = roundToFive(Math.max(0, ...values.map((value) => -value)))
  if (!max && !min) return [1, 0]
  const steps = Array.from({ length: divisions + 1 }, (_, above) => Math.max(max && max / above, min && min / (divisions - above)))
  const minStep = Math.min(...steps)
  const above = steps.indexOf(minStep)
  const step = roundStep(minStep)
  return Array.from({ length: divisions + 1 }, (_, i) => (above - i) * step)
}

/** Shortens a number for an axis label. */
export function shortenNumber(value: number): string {
  const size = Math.abs(value)
  if (size < 1) return String(Number(value.toPrecision(2)))
  const [worth, unit] = size >= 1e8 ? [1e8, '亿'] : size >= 1e4 ? [1e4, '万'] : [1, '']
  return `${Number((value / worth).toFixed(2))}${unit}`
}

/** How many categories are visible at once; swiping shows the others. */
export const setXItemCount = (isBar: boolean, series: number): number => (!isBar ? 4 : series > 10 ? 1 : 3)

export interface Series {
  name: string
  color: string
  /** One per category; `undefined` if the rows have none. */
  values: (number | undefined)[]
}

export function toSeries(points: ChartPoint[], colors: string[]): { categories: string[]; series: Series[] } {
  const categories = [...new Set(points.map(({ text }) => text))]
  const indexes = new Map(categories.map((text, i) => [text, i]))
  const series = new Map<string, Series>()
  for (const { group, text, value } of points) {
    const color = colors[series.size % colors.length]!
    if (!series.has(group)) series.set(group, { name: group, color, values: categories.map(() => undefined) })
    const { values } = series.get(group)!
    values[indexes.get(text)!] = value
  }
  return { categories, series: [...series.values()] }
}
