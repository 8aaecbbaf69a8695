import type { TableRecord, TTableColumn } from '@/components/trading/t-table/columns'
import { idsOf } from '../cell-info/cell'

export interface MarketColumn extends TTableColumn {
  /** "image" and "file": the value is a market file id or a list of them. */
  type?: string
  /** The text wraps at `width`. */
  fixedWidth?: boolean
  imgWidth?: string
  imgHeight?: string
}

export const filesOf = (row: TableRecord, { field, type }: MarketColumn, kind: 'image' | 'file'): string[] =>
  type === kind ? idsOf(row[field]) : []
