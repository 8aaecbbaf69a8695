import type { ReportQuery } from '@/http/groups/report'
import { openWith } from '@/shell/page-api'

/** Lets the user select a saved query of a report. */
export const chooseQuery = (reportId: string, onChoose: (query: ReportQuery) => void) =>
  openWith<{ acceptDataFromSearchListPage: ReportQuery }>('/pages/enterprise/report-v2/report-search-list/index', {
    query: { reportId },
    on: { acceptDataFromSearchListPage: onChoose },
  })
