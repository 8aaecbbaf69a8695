/*
 * Turns the JSON body of a public call into one page of market entries. The query read by
 * `queryOf` goes to `listing`, which filters, sorts and cuts out the page, and only then converts
 * the entries on that page with `toRecord`. It keeps no state and leaves the caller's list in its
 * own order.
 */
import type { MarketPage } from '../../src/http/groups/market'
import { onePage, type PublicCall } from '../core'
import type { Entry } from './entries'

interface Query {
  cityCode?: string
  matchText?: string
  categoryId?: string
  subcategoryId?: string
  enterpriseId?: string
  expertId?: string
  type?: string
  sortOrder?: { field?: string; order?: string; lat?: string; lon?: string }
  pageNum?: number
  pageSize?: number
}

/**
 * The cast checks nothing. A call without a body gives an empty query, which matches all entries
 * and uses the default page.
 */
export const queryOf = ({ json }: PublicCall): Query => (json ?? {}) as Query

/** In kilometres, accurate enough for sorting. */
function distance([lat, lon]: [number, number], { lat: fromLat, lon: fromLon }: { lat?: string; lon?: string }): number {
  // Counts a degree of latitude as 111 km and a degree of longitude as 95 km, which fits latitudes
  // near 31°. A difference of 0.1° in both gives hypot(11.1, 9.5), about 14.6 km.
  return Math.hypot((lat - Number(fromLat)) * 111, (lon - Number(fromLon)) * 95)
}

/**
 * A missing or empty filter lets everything pass; without search text the split yields one empty
 * word, which any text includes. Otherwise each word must occur somewhere in the text, in any
 * order and regardless of case.
 */
const matches = (entry: Entry, { cityCode, matchText, categoryId, subcategoryId }: Query): boolean =>
  (!cityCode || entry.city === cityCode) &&
  (!categoryId || entry.categories.has(categoryId)) &&
  (!subcategoryId || entry.categories.has(subcategoryId)) &&
  (matchText ?? '')
    .toLowerCase()
    .split(/\s+/)
    .every((word) => entry.text.toLowerCase().includes(word))

/** One page of the entries that match the query. */
export function listing<T extends Entry, R>(entries: T[], query: Query, toRecord: (entry: T) => R): MarketPage<R> {
  const found = entries.filter((entry) => matches(entry, query))
  const { field = '', order, lat, lon } = query.sortOrder ?? {}
  // Sort keys by field name. For the combined score, sales count up to 1000: 4.5 stars and 1500
  // sold give 900 + 1000 = 1900. Distance is offered only if both coordinates were sent, and
  // entries without a position count as infinitely far.
  const value: Record<string, (entry: T) => number> = {
    COMPREHENSIVE_SCORE: ({ score, sold }) => score * 200 + Math.min(sold, 1000),
    SCORE: ({ score }) => score,
    TURNOVER: ({ sold }) => sold,
    ...(lat && lon && { LAT_LON_POINT: ({ at }) => (at ? distance(at, { lat, lon }) : Infinity) }),
  }
  const by = value[field]
  // Sorting in place is fine because `filter` made a new array. An unknown or missing field keeps
  // the incoming order, and any order other than ASC means descending.
  if (by) found.sort((a, b) => (order === 'ASC' ? by(a) - by(b) : by(b) - by(a)))
  const { pageNum = 1, pageSize = 20 } = query
  // The total counts all matches, not just those on the page.
  return { records: onePage(found, { pageNum: `${pageNum}`, pageSize: `${pageSize}` }).map(toRecord), total: found.length }
}
