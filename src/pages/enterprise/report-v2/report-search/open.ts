import type { ReportQuery } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export const reportQueryPage = definePageApi<ReportQuery, { acceptDataFromSearchPage: ReportQuery }>(
  '/pages/enterprise/report-v2/report-search/index',
  'acceptDataFromSearchOpenerPage',
)

/**
 * Lets the user filter a report. `onChoose` isn't called if the user goes back. `byPenetrate` is empty unless a drill-down has opened the
 * report.
 */
export const editQuery = (report: { reportId: string; byPenetrate: string }, query: ReportQuery, onChoose: (query: ReportQuery) => void) =>
  reportQueryPage.open(query, { acceptDataFromSearchPage: onChoose }, report)
