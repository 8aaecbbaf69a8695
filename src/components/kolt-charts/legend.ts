import type { ChartPoint } from './points'

export interface LegendEntry {
  name: string
  color: string
  /** The slice's percentage of the ring. */
  share?: string
}

/** The legend of a chart; `positiveTotal` is 100 % of a ring. */
export function legendOf(points: ChartPoint[], colors: string[], positiveTotal?: number): LegendEntry[] {
  const colorOf = (i: number) => colors[i % colors.length]!
  if (positiveTotal === undefined) return [...new Set(points.map(({ group }) => group))].map((name, i) => ({ name, color: colorOf(i) }))
  const shareOf = (value: number) => (positiveTotal ? `${Math.round((100 * Math.max(0, value)) / positiveTotal)}%` : '')
  const entries = points.map(({ text, value }, i) => ({ name: text, color: colorOf(i), share: shareOf(value) }))
  const remaining = points.reduce((left, { value }) => left - Math.max(0, value), positiveTotal)
  // Slices that the ring leaves out are shown as "其他".
  return remaining > positiveTotal / 1000 ? [...entries, { name: '其他', color: 'var(--line)', share: shareOf(remaining) }] : entries
}
