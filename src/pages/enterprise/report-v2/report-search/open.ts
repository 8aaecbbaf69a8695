import type { ReportQuery } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export const reportQueryPage = definePageApi<ReportQuery, { acceptDataFromSearchPage: ReportQuery }>(
  '/pages/enterprise/report-v2/report-search/index',
  'acceptDataFromSearchOpenerPage',
)

/** Lets the user narrow a report. Whoever goes back has changed nothing; `byPenetrate` is empty for a report that was not opened by a drill-down. */
export const editQuery = (report: { reportId: string; byPenetrate: string }, query: ReportQuery, onChoose: (query: ReportQuery) => void) =>
  reportQueryPage.open(query, { acceptDataFromSearchPage: onChoose }, report)
