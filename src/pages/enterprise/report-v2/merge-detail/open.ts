import type { ReportColumn } from '@/http/groups/report'
import { openWith } from '@/shell/opening'

export interface MergeParams {
  /** The columns that can be chosen. */
  columns: ReportColumn[]
  defaultValue?: ReportColumn
}

/** Chooses a column by which rows are grouped. */
export async function editMerge(params: MergeParams, saved: (column: ReportColumn) => void): Promise<void> {
  const on = { acceptDataFromOpenedPage: saved }
  const page = await openWith<{ acceptDataFromOpenedPage: ReportColumn }>('/pages/enterprise/report-v2/merge-detail/index', { on })
  page.emit('acceptDataFromOpenerPage', params)
}
