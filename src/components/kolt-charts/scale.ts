import type { ChartPoint } from './points'

const divisions = 5

/** Outwards to the next multiple of 5. */
const round = (value: number): number => Math.sign(value) * Math.ceil(Math.abs(value) / 5) * 5

/** Long numbers end on their second digit, so that they can be read. */
function even(step: number): number {
  const unit = 10 ** Math.max(0, Math.floor(Math.log10(step)) - 1)
  return Math.ceil(step / unit) * unit
}

/** Rates up to here would lie flat below a line of 5. */
export const smallest = 2.5

/** The lines behind the values, from the top down; one of them is zero. */
export function linesFor(values: number[]): number[] {
  const size = Math.max(...values.map(Math.abs))
  if (size && size <= smallest && !values.every(Number.isInteger))
    return linesFor(values.map((value) => value * 10)).map((line) => line / 10)
  const max = round(Math.max(0, ...values))
  const min = round(Math.max(0, ...values.map((value) => -value)))
  if (!max && !min) return [1, 0]
  const steps = Array.from({ length: divisions + 1 }, (_, above) => Math.max(max && max / above, min && min / (divisions - above)))
  const least = Math.min(...steps)
  const above = steps.indexOf(least)
  const step = even(least)
  return Array.from({ length: divisions + 1 }, (_, i) => (above - i) * step)
}

/** A number in the few characters that an axis has room for. */
export function short(value: number): string {
  const size = Math.abs(value)
  if (size < 1) return String(Number(value.toPrecision(2)))
  const [worth, unit] = size >= 1e8 ? [1e8, '亿'] : size >= 1e4 ? [1e4, '万'] : [1, '']
  return `${Number((value / worth).toFixed(2))}${unit}`
}

/** How many categories are seen at once; the others come by swiping. */
export const setXItemCount = (isBar: boolean, series: number): number => (!isBar ? 4 : series > 10 ? 1 : 3)

export interface Series {
  name: string
  color: string
  /** For each category; none where the rows have none. */
  values: (number | undefined)[]
}

export function toSeries(points: ChartPoint[], colors: string[]): { categories: string[]; series: Series[] } {
  const categories = [...new Set(points.map(({ text }) => text))]
  const places = new Map(categories.map((text, i) => [text, i]))
  const series = new Map<string, Series>()
  for (const { group, text, value } of points) {
    const color = colors[series.size % colors.length]!
    if (!series.has(group)) series.set(group, { name: group, color, values: categories.map(() => undefined) })
    const { values } = series.get(group)!
    values[places.get(text)!] = value
  }
  return { categories, series: [...series.values()] }
}
