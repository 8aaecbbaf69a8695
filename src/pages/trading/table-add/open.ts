import type { TableRecord, TTableColumn } from '@/components/trading/t-table/columns'
import { definePageApi } from '@/shell/page-api'

export interface RowEditing {
  /** One form field for each column. */
  titles: readonly TTableColumn[]
  tableData?: readonly TableRecord[]
  /** The row to show; ignored if `isNew`. */
  currentIndex: number
  isNew?: boolean
  pageTitle: string
  canAdd?: boolean
  canEdit?: boolean
  canDelete?: boolean
  onlyShow?: boolean
}

/** Shows and edits the rows of a table one by one. Returns the rows, and the ids of the deleted ones. */
export const editRows = definePageApi<RowEditing, { dataChange: TableRecord[]; delete: string[] }>(
  '/pages/trading/table-add/index',
  'tTableData',
)
