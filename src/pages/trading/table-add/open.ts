import type { TableRecord, TTableColumn } from '@/components/trading/t-table/columns'
import { definePageApi } from '@/shell/page-api'

export interface RowEditing {
  /** One field for each. */
  titles: readonly TTableColumn[]
  tableData?: readonly TableRecord[]
  /** The row to show; a new one stands after the last. */
  currentIndex: number
  isNew?: boolean
  pageTitle: string
  canAdd?: boolean
  canEdit?: boolean
  canDelete?: boolean
  onlyShow?: boolean
}

/** Shows and changes the rows of a table one by one. Both answers come when it closes: the rows, and the ids of the deleted ones. */
export const editRows = definePageApi<RowEditing, { dataChange: TableRecord[]; delete: string[] }>(
  '/pages/trading/table-add/index',
  'tTableData',
)
