import type { OutsourceScore } from '@/http/groups/trading'

type ByCategory = Record<string, OutsourceScore[]>

/** "37", "100", "200+": from 100 on, the first digit as hundreds. Also for 1234, which gives "100+". */
export function roughCount(count: number): string {
  if (count < 100) return String(count)
  const hundreds = Number(String(count)[0]) * 100
  return `${hundreds}${hundreds < count ? '+' : ''}`
}

/** The first three ratings over all categories, without duplicates. */
export function firstRatings(byCategory: ByCategory = {}): OutsourceScore[] {
  const first = Object.values(byCategory).flat().slice(0, 3)
  return first.filter(({ id }, index) => first.findIndex((other) => other.id === id) === index)
}
