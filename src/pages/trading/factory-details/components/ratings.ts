import type { OutsourceScore } from '@/http/groups/trading'

type ByCategory = Record<string, OutsourceScore[]>

/** "37", "100", "200+": from a hundred on nobody counts them. */
export function roughCount(count: number): string {
  if (count < 100) return String(count)
  const hundreds = Number(String(count)[0]) * 100
  return `${hundreds}${hundreds < count ? '+' : ''}`
}

/** The first ratings over all categories; one that stands in several of them is shown once. */
export function firstRatings(byCategory: ByCategory = {}): OutsourceScore[] {
  const first = Object.values(byCategory).flat().slice(0, 3)
  return first.filter(({ id }, index) => first.findIndex((other) => other.id === id) === index)
}
