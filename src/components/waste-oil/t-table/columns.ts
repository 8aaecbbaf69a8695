import { roundDecimals } from '@/utils/decimal'

export interface TTableColumn {
  field: string
  title: string
  /** In px, at most. */
  width?: number
  /** Shows only among the details of an entry. */
  hidden?: boolean
  align?: 'left' | 'center' | 'right'
  /** Stays in view when the table is moved sideways. */
  fixed?: boolean
  /** The field holds a record, whose `value` shows. */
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
  // What has a unit is a figure, which may come as a text.
  return title.endsWith(')') ? roundDecimals(shown, 2) : String(shown)
}
