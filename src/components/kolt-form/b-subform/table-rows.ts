import { toast } from '@/shell/notices'
import { isEmpty } from '../collected-values'
import { linkNumbers } from '../formula'
import { isDataField } from '../formUtils'
import type { RecordForm } from '../b-form/record-form'
import type { AnyElement } from '../form-types'
import { parsePlace } from '../places'
import type { FieldValue, FormElementRecord, SubformColumn, SubformRow } from '../types'
import { keyOf, newRow, repeated, withValues } from './subform-rows'

/** The rows of a sub-form. Their values never change in place, so that an earlier state can be restored. */
export class TableRows {
  list: SubformRow[] = []
  /** Ids of stored rows that the next save deletes. */
  deleted: string[] = []
  readonly columns: SubformColumn[]
  readonly columnMap: Record<string, SubformColumn>
  /** The number fields that the formulas of a row can use. */
  readonly numberElements: AnyElement[]

  constructor(
    readonly item: FormElementRecord,
    readonly form: RecordForm,
  ) {
    const { childWidget = [], childWidgetMap = {}, showName, rowCache = [] } = item
    this.columns = childWidget
    this.columnMap = childWidgetMap
    this.numberElements = [...form.numberElements, ...linkNumbers(childWidget, showName, form.calculateArray)]
    this.set(rowCache)
  }

  /** The server computes values from the rows. */
  get isComputed(): boolean {
    return this.columns.some(({ un, needComputed }) => needComputed && isDataField(un))
  }

  set(rows: SubformRow[]): void {
    const { item, form } = this
    const colours = repeated(rows, this.columns)
    for (const row of rows) Object.assign(row, { rowColor: colours.get(keyOf(row)) })
    this.list = rows
    const { miniMapBind } = item
    if (miniMapBind) form.mapEnds.value = rows.map((row) => parsePlace(row[miniMapBind]?.formElements.sv))
    if (form.failures[item.un]) form.checkField(item.un)
  }

  indexOf(key?: string): number {
    return this.list.findIndex((row) => keyOf(row) === key)
  }
  find(key: string): SubformRow | undefined {
    return this.list[this.indexOf(key)]
  }
  numberAt(index: number): number {
    return Number(this.list[index]?.row_no?.formElements.rv) || index + 1
  }

  /** Creates a row with the given values. If there is no next auto-number, shows a message instead. */
  make(given?: FieldValue[], { among = this.list, startsEmpty = false } = {}): SubformRow | undefined {
    const { row, refused } = newRow(this.item.un, this.columns, among, given, startsEmpty)
    if (refused) toast(`${refused.title}: 编号超出最大长度，单据将无法保存 `)
    return row
  }
  /** Writes values into rows, by row key, and returns the changed cells. */
  write(values: Map<string, FieldValue[]>): [SubformColumn, string][] {
    const changes: [SubformColumn, string][] = []
    const rows = this.list.map((row) => {
      const key = keyOf(row)
      const own = values.get(key)
      if (!own) return row
      const next = withValues(row, own)
      for (const un of next.changed) changes.push([this.columnMap[un]!, key])
      return next.row
    })
    if (changes.length) this.set(rows)
    return changes
  }
  /** Adds the ids of deleted rows, each once. */
  markDeleted(ids: unknown[]): void {
    this.deleted = [...new Set([...this.deleted, ...ids.filter((id) => !isEmpty(id)).map(String)])]
  }
}
