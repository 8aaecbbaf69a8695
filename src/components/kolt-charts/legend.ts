import type { ChartKind, ChartPoint } from './points'

export interface LegendEntry {
  name: string
  color: string
  /** Of a slice in the whole ring. */
  share?: string
}

/** What the colours of a chart mean. */
export function legendOf(points: ChartPoint[], kind: ChartKind, colors: string[]): LegendEntry[] {
  const colorOf = (i: number) => colors[i % colors.length]!
  if (kind !== 'pie') return [...new Set(points.map(({ group }) => group))].map((name, i) => ({ name, color: colorOf(i) }))
  const total = points.reduce((sum, { value }) => sum + value, 0)
  const shareOf = (value: number) => (total ? `${Math.round((100 * value) / total)}%` : '')
  return points.map(({ text, value }, i) => ({ name: text, color: colorOf(i), share: shareOf(value) }))
}
