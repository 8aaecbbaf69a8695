import type { ReportQuery } from '@/http/groups/report'
import { openWith } from '@/shell/opening'

/** Lets the user narrow a report. Whoever goes back has changed nothing; `byPenetrate` is empty for a report that was not opened by a drill-down. */
export async function askQuery(
  report: { reportId: string; byPenetrate: string },
  query: ReportQuery,
  chosen: (query: ReportQuery) => void,
): Promise<void> {
  const page = await openWith<{ acceptDataFromSearchPage: ReportQuery }>('/pages/enterprise/report-v2/report-search/index', {
    query: report,
    on: { acceptDataFromSearchPage: chosen },
  })
  page.emit('acceptDataFromSearchOpenerPage', query)
}
