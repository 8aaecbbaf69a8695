import type { ReportColumn } from '@/http/groups/report'
import { definePageApi } from '@/shell/page-api'

export interface MergeParams {
  /** The available columns. */
  columns: ReportColumn[]
  defaultValue?: ReportColumn
}

export const mergePage = definePageApi<MergeParams, { acceptDataFromOpenedPage: ReportColumn }>(
  '/pages/enterprise/report-v2/merge-detail/index',
  'acceptDataFromOpenerPage',
)

/** Lets the user select a column by which rows are grouped. */
export const editMerge = (params: MergeParams, onSave: (setting: ReportColumn) => void) =>
  mergePage.open(params, { acceptDataFromOpenedPage: onSave })
