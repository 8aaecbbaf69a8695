import { onePage } from '../core'
import { day } from '../sample'

export const page = <Row>(rows: Row[], fields: Record<string, string>) => ({ records: onePage(rows, fields), total: rows.length })
const periods: Record<string, number> = { DAY: 0, WEEK: 7, MONTH: 30, HALF_YEAR: 182, YEAR: 365 }

/** The time filters that all lists of the waste oil model have. */
export function matchesTimeFilters(
  created: string,
  { gmtCreateStartStr: from, gmtCreateEndStr: to, createTimeSearch: period, year }: Record<string, string>,
): boolean {
  if (from && created < from) return false
  if (to && created > to) return false
  if (year && !created.startsWith(year)) return false
  return !period || created >= day(-(periods[period] ?? 0))
}

/** The code of a province or city ends in zeros, which match everything in it. */
export const isInRegion = ({ region }: { region: string }, regionCode = '') => region.startsWith(regionCode.replace(/(00)+$/, ''))
