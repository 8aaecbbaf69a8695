import { sumColumn } from '@/utils/decimal'

/** Report rows, and which of their columns name the category, the series and the value. */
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

/** Points; of a radar categories. */
const most: Record<ChartKind, number> = { bar: 250, line: 5000, area: 5000, pie: 24, radar: 15 }

const asText = (value: unknown): string => String(value ?? '-')
const asNumber = (value: unknown): number => Number(value) || 0

/** One point for each category of a series, in the order of their first appearance. */
function mergeEqual(points: ChartPoint[]): ChartPoint[] {
  const merged = new Map<string, { point: ChartPoint; values: number[] }>()
  for (const point of points) {
    const key = JSON.stringify([point.text, point.group])
    if (!merged.has(key)) merged.set(key, { point, values: [] })
    merged.get(key)!.values.push(point.value)
  }
  return [...merged.values()].map(({ point, values }) => ({ ...point, value: Number(sumColumn(values)) }))
}

/** The slices of a ring: whole numbers in rising order, then the others as they come. */
export const classifiedStatistic = (points: ChartPoint[]): ChartPoint[] =>
  Object.values(Object.fromEntries(mergeEqual(points.map((point) => ({ ...point, group: '' }))).map((point) => [point.text, point])))

/** What the rows tell, be it more than a chart has room for. */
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

/** The points of the first categories, as many as there is room for: none is cut in two. */
function cut(points: ChartPoint[], kind: ChartKind): ChartPoint[] {
  const sizes = new Map<string, number>()
  for (const { text } of points) sizes.set(text, kind === 'radar' ? 1 : (sizes.get(text) ?? 0) + 1)
  let room = most[kind]
  const kept = new Set<string>()
  for (const [text, size] of sizes) {
    room -= size
    if (room < 0 && kept.size) break
    kept.add(text)
  }
  return points.filter(({ text }) => kept.has(text))
}

/** The rows as the points that a chart of that kind draws; no rows give the single point "无". */
export function recombineData(source: ChartSource, kind: ChartKind): ChartPoint[] {
  const points = allPoints(source, kind)
  return points.length ? cut(points, kind) : [{ text: '无', value: 0, group: '无' }]
}

export interface RingSums {
  /** Of all rows, also of those whose slices are not drawn. */
  total: number
  /** What the shares are parts of: nothing below zero has one. */
  whole: number
}

export function ringSums(source: ChartSource): RingSums {
  const values = allPoints(source, 'pie').map(({ value }) => value)
  return { total: Number(sumColumn(values)), whole: values.reduce((sum, value) => sum + Math.max(0, value), 0) }
}
