import type { ChartPoint } from './points'

export interface LegendEntry {
  name: string
  color: string
  /** Of a slice in the whole ring. */
  share?: string
}

/** What the colours of a chart mean; `whole` is what the slices of a ring are parts of. */
export function legendOf(points: ChartPoint[], colors: string[], whole?: number): LegendEntry[] {
  const colorOf = (i: number) => colors[i % colors.length]!
  if (whole === undefined) return [...new Set(points.map(({ group }) => group))].map((name, i) => ({ name, color: colorOf(i) }))
  const shareOf = (value: number) => (whole ? `${Math.round((100 * Math.max(0, value)) / whole)}%` : '')
  const entries = points.map(({ text, value }, i) => ({ name: text, color: colorOf(i), share: shareOf(value) }))
  const rest = points.reduce((left, { value }) => left - Math.max(0, value), whole)
  // Where there are more slices than are drawn, the ring stays open.
  return rest > whole / 1000 ? [...entries, { name: '其他', color: 'var(--line)', share: shareOf(rest) }] : entries
}
