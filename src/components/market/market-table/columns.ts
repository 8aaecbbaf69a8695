import type { CSSProperties } from 'vue'
import { idsOf } from '../cell-info/cell'

export type MarketRow = Record<string, any>

export interface MarketColumn {
  title: string
  field: string
  /** With its unit: "120px", "90rpx". */
  width?: string
  align?: CSSProperties['textAlign']
  /** "image" and "file": the value is a market file id or a list of them. */
  type?: string
  /** The text wraps at `width`. */
  fixedWidth?: boolean
  imgWidth?: string
  imgHeight?: string
  customStyle?: CSSProperties
  hide?: boolean
  hidden?: boolean
  /** "select": the value is a record whose `value` is shown; "table": a list of records with columns of their own. */
  editType?: string
  subTableConfig?: { titles: MarketColumn[] }
}

/** A column as it is drawn; one of a sub-table knows where its rows lie. */
export interface ShownColumn extends MarketColumn {
  list?: { field: string; column: MarketColumn }
}

/** The columns of a sub-table stand in its place. */
export const shownColumns = (titles: readonly MarketColumn[]): ShownColumn[] =>
  titles
    .filter(({ hide, hidden }) => !hide && !hidden)
    .flatMap((column) =>
      column.editType === 'table'
        ? shownColumns(column.subTableConfig?.titles ?? []).map((sub) => ({
            ...sub,
            field: `${column.field}.${sub.field}`,
            list: { field: column.field, column: sub },
          }))
        : [column],
    )

/** What is missing, empty, 0 or false reads "-". */
export function textOf(row: MarketRow, { field, editType }: MarketColumn): string {
  const value = editType === 'select' ? row[field]?.value : row[field]
  return value ? String(value) : '-'
}

/** The texts of a cell, under each other. */
export const linesOf = (row: MarketRow, column: ShownColumn): string[] =>
  column.list
    ? ((row[column.list.field] as MarketRow[] | undefined) ?? []).map((entry) => textOf(entry, column.list!.column))
    : [textOf(row, column)]

export const filesOf = (row: MarketRow, { field, type }: MarketColumn, kind: 'image' | 'file'): string[] =>
  type === kind ? idsOf(row[field]) : []
