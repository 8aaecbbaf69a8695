import type { ReportColumn } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export interface MergeParams {
  /** The columns that can be chosen. */
  columns: ReportColumn[]
  defaultValue?: ReportColumn
}

export const mergeSetting = definePageApi<MergeParams, { acceptDataFromOpenedPage: ReportColumn }>(
  '/pages/enterprise/report-v2/merge-detail/index',
  'acceptDataFromOpenerPage',
)

/** Chooses a column by which rows are grouped. */
export const editMerge = (params: MergeParams, saved: (setting: ReportColumn) => void) =>
  mergeSetting.open(params, { acceptDataFromOpenedPage: saved })
