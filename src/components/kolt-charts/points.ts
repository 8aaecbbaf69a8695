import { sumColumn } from '@/utils/decimal'

/** Report rows, and the columns that contain the category, the series and the value. */
export interface ChartSource {
  aaData?: Record<string, unknown>[]
  xAxis?: string[]
  yAxis?: string[]
  [more: string]: unknown
}

export interface ChartPoint {
  /** The category. */
  text: string
  value: number
  /** The series. */
  group: string
}

const kinds: Record<string, ChartKind> = { 3: 'line', 4: 'pie', 5: 'area', 6: 'radar' }
export type ChartKind = 'bar' | 'line' | 'pie' | 'area' | 'radar'
export const kindOf = (chartType: string): ChartKind => kinds[chartType] ?? 'bar'

/** Maximum number of points; for a radar, of categories. */
const maxPoints: Record<ChartKind, number> = { bar: 250, line: 5000, area: 5000, pie: 24, radar: 15 }

const asText = (value: unknown): string => String(value ?? '-')
const asNumber = (value: unknown): number => Number(value) || 0

/** Adds up points of the same category and series, in the order of their first appearance. */
function mergeEqual(points: ChartPoint[]): ChartPoint[] {
  const merged = new Map<string, { point: ChartPoint; values: number[] }>()
  for (const point of points) {
    const key = JSON.stringify([point.text, point.group])
    if (!merged.has(key)) merged.set(key, { point, values: [] })
    merged.get(key)!.values.push(point.value)
  }
  return [...merged.values()].map(({ point, values }) => ({ ...point, value: Number(sumColumn(values)) }))
}

/** The slices of a ring: integer categories in ascending order, then the others in their original order. */
export const classifiedStatistic = (points: ChartPoint[]): ChartPoint[] =>
  Object.values(Object.fromEntries(mergeEqual(points.map((point) => ({ ...point, group: '' }))).map((point) => [point.text, point])))

/** All points of the rows, even if a chart can't show them all. */
function allPoints({ aaData = [], xAxis = [], yAxis = [] }: ChartSource, kind: ChartKind): ChartPoint[] {
  const [category = '', series] = xAxis
  const [first = ''] = yAxis
  const points = aaData.flatMap((row): ChartPoint[] => {
    if (kind === 'radar') {
      const text = xAxis.map((name) => asText(row[name])).join('')
      return yAxis.map((name) => ({ text, value: asNumber(row[name]), group: name }))
    }
    return [{ text: asText(row[category]), value: asNumber(row[first]), group: series ? asText(row[series]) : first }]
  })
  return kind === 'pie' ? classifiedStatistic(points) : mergeEqual(points)
}

/** The points of the first categories that fit; no category is split. */
function limitCategories(points: ChartPoint[], kind: ChartKind): ChartPoint[] {
  const sizes = new Map<string, number>()
  for (const { text } of points) sizes.set(text, kind === 'radar' ? 1 : (sizes.get(text) ?? 0) + 1)
  let remainingPoints = maxPoints[kind]
  const keptCategories = new Set<string>()
  for (const [text, size] of sizes) {
    remainingPoints -= size
    if (remainingPoints < 0 && keptCategories.size) break
    keptCategories.add(text)
  }
  return points.filter(({ text }) => keptCategories.has(text))
}

/** The points that a chart of this kind shows; without rows, the single point "无". */
export function recombineData(source: ChartSource, kind: ChartKind): ChartPoint[] {
  const points = allPoints(source, kind)
  return points.length ? limitCategories(points, kind) : [{ text: '无', value: 0, group: '无' }]
}

export interface RingSums {
  /** The sum of all rows, even of slices that aren't shown. */
  total: number
  /** The sum of the positive values: 100 % of the ring. */
  positiveTotal: number
}

export function ringSums(source: ChartSource): RingSums {
  const values = allPoints(source, 'pie').map(({ value }) => value)
  return { total: Number(sumColumn(values)), positiveTotal: values.reduce((sum, value) => sum + Math.max(0, value), 0) }
}
