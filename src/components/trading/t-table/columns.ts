import type { CSSProperties } from 'vue'
import type { Rule } from '@/corvex-ui/components/d-form/rules'
import { roundDecimals } from '@/utils/decimal'

/** Any record. `id` is what the server knows it by, `_checked` its tick, `_deleteIds` what was deleted from its nested rows. */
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
  /** The look of its cells. */
  customStyle?: CSSProperties
  /**
   * "number" and "digit" have the number keyboard; a "select" holds the chosen option, a "table" a list of rows with columns of their
   * own. Anything else is the type of a text field.
   */
  editType?: string
  /** Both leave the column out of the table; the row editor has it. */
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
  /** Of a price: the most decimals that can be typed; what was worked out may have more. 0 for any number of them. */
  pointNum?: number
  /** What a confirmed number makes of itself and of the field `dependenTField`: "$price$ * $count$". The result goes to `triggerField`. */
  triggerFormula?: string
  /** The result is rounded to so many decimals. */
  triggerDecimals?: number
  dependenTField?: string
  triggerField?: string
  required?: boolean
  /** A validator is given the whole row. */
  rule?: readonly Rule[]
  maxlength?: number
  disabled?: boolean
  /** Of a text. */
  readOnly?: boolean
  /** Of a number. */
  readonly?: boolean
}

/** A column as it is drawn; one of nested rows knows where they lie. */
export type ShownColumn<Column extends TTableColumn = TTableColumn> = Column & { list?: { field: string; column: TTableColumn } }

/** The columns of nested rows stand in the place of theirs. */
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

/** With `dashes` a "-" stands for what is missing, empty, 0 or false. */
export function textOf(row: TableRecord, { field, editType, pointNum }: TTableColumn, dashes = false): string {
  const value = editType === 'select' ? row[field]?.value : row[field]
  if (dashes && !value) return '-'
  return pointNum || typeof value === 'number' ? roundDecimals(value) : String(value ?? '')
}
