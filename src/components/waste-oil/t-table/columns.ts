import { roundDecimals } from '@/utils/decimal'

export interface TTableColumn {
  field: string
  title: string
  /** Maximum width in px. */
  width?: number
  /** Only in the details of an entry. */
  hidden?: boolean
  align?: 'left' | 'center' | 'right'
  /** Stays visible when the table scrolls sideways. */
  fixed?: boolean
  /** The field contains a record, whose `value` is shown. */
  editType?: 'select'
}

export const ledgerColumns: TTableColumn[] = [
  { field: 'generation', title: '产生量(KG)', width: 150 },
  { field: 'entrustedUtilization', title: '委托处置利用量(KG)', width: 150 },
  { field: 'selfUtilization', title: '自行处置利用量(KG)', hidden: true },
  { field: 'inventory', title: '库存量(KG)', width: 150 },
  { field: 'batchNumber', title: '批次号', hidden: true },
  { field: 'orderId', title: '订单号', width: 150 },
  { field: 'relationOrderNo', title: '关联单号', hidden: true },
  { field: 'remark', title: '备注', hidden: true },
  { field: 'gmtCreate', title: '创建时间', width: 150 },
]

export function cellText({ field, title, editType }: TTableColumn, entry: object): string {
  const value = (entry as Record<string, unknown>)[field]
  const shown = editType === 'select' ? (value as { value?: unknown } | null)?.value : value
  if (shown === undefined || shown === null || shown === '') return '-'
  // Columns with a unit contain numbers, perhaps as texts.
  return title.endsWith(')') ? roundDecimals(shown, 2) : String(shown)
}
