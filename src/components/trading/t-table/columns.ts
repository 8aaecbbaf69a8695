import type { CSSProperties } from 'vue'
import type { Rule } from '@/corvex-ui/components/d-form/rules'
import { roundDecimals } from '@/utils/decimal'

/** Any record. `id` is the server's, `_checked` marks a selected row, `_deleteIds` are the ids of deleted nested rows. */
export type TableRecord = Record<string, any>
export interface Option {
  key: string
  value: string
}

/** One column of the table, and one field of its row editor. */
export interface TTableColumn {
  title: string
  field: string
  /** Pixels, or a text with its unit. */
  width?: number | string
  align?: CSSProperties['textAlign']
  /** For the cells. */
  customStyle?: CSSProperties
  /**
   * "number" and "digit" open the number keyboard. A "select" contains the selected option, a "table" a list of rows with their own
   * columns. Anything else is the type of a text field.
   */
  editType?: string
  /** Both hide the column in the table, not in the row editor. */
  hide?: boolean
  hidden?: boolean
  options?: readonly Option[]
  subTableConfig?: {
    titles: readonly TTableColumn[]
    canAdd?: boolean
    canEdit?: boolean
    canDelete?: boolean
    detailePageTitle?: string
  }
  /** Maximum decimals that can be entered in a price; computed ones may have more. 0: any number. */
  pointNum?: number
  /**
   * Runs when a number is confirmed, with the field itself and `dependenTField`: "$price$ * $count$". The result is written to
   * `triggerField`.
   */
  triggerFormula?: string
  /** Decimals of the result. */
  triggerDecimals?: number
  dependenTField?: string
  triggerField?: string
  required?: boolean
  /** Validators receive the whole row. */
  rule?: readonly Rule[]
  maxlength?: number
  disabled?: boolean
  /** For text fields. */
  readOnly?: boolean
  /** For number fields. */
  readonly?: boolean
}

/** A displayed column. For nested rows, `list` names the field that contains them. */
export type ShownColumn<Column extends TTableColumn = TTableColumn> = Column & { list?: { field: string; column: TTableColumn } }

/** Replaces a column of nested rows by their columns. */
export const shownColumns = <Column extends TTableColumn>(titles: readonly Column[]): ShownColumn<Column>[] =>
  titles
    .filter(({ hide, hidden }) => !hide && !hidden)
    .flatMap((column) =>
      column.editType === 'table'
        ? shownColumns((column.subTableConfig?.titles ?? []) as Column[]).map((sub) => ({
            ...sub,
            field: `${column.field}.${sub.field}`,
            list: { field: column.field, column: sub },
          }))
        : [column],
    )

/** `dashes` shows "-" for a missing or empty value, 0 and `false`. */
export function textOf(row: TableRecord, { field, editType, pointNum }: TTableColumn, dashes = false): string {
  const value = editType === 'select' ? row[field]?.value : row[field]
  if (dashes && !value) return '-'
  return pointNum || typeof value === 'number' ? roundDecimals(value) : String(value ?? '')
}
