import type { InlineTable } from '../b-subform/inline-table'
import { positionKey } from '../input-log'
import type { RecordForm } from '../b-form/record-form'
import { firstToFill, type ScanField } from './scanFields'
import type { Scanned } from './scanned'

const asText = (value: unknown): string => (value === null || value === undefined ? '' : String(value))

/** Where a terminal's codes go: from field to field and, in a sub-form, from row to row. */
export class ScanPlace {
  curIndex4ScanFieldList = 0
  private hasOpened = false
  /** The row that was open when the panel closed. */
  private subformRowIndex = 0
  /** How it has come to its field: what was given there is written over only where the user has chosen the field himself. */
  private came: 'chosen' | 'moved' | 'stayed' = 'chosen'
  /** The key of the row that was added last, as long as the panel goes on through its fields by itself. */
  private added?: string

  constructor(
    readonly scanFieldList: ScanField[],
    private form: Pick<RecordForm, 'tables' | 'listMap' | 'inputLog' | 'visibleWhileScanning' | 'idOf'>,
    /** The scan field itself. */
    private un: string,
  ) {}

  get scanObj(): ScanField | undefined {
    return this.scanFieldList[this.curIndex4ScanFieldList]
  }
  get isLast(): boolean {
    return this.curIndex4ScanFieldList === this.scanFieldList.length - 1
  }
  /** Nothing else is scanned into its rows: every code may have one of its own. */
  get isAloneInRows(): boolean {
    const subform = this.scanObj?.subform
    return Boolean(subform) && this.scanFieldList.filter((field) => field.subform === subform).length === 1
  }
  /** The only field of the form takes every code, unless the article in it has been counted. */
  get takesAll(): boolean {
    const { subform, counter } = this.scanObj!
    return this.scanFieldList.length === 1 && !subform && !counter
  }
  /** The row that is open was added for the code before. */
  get isInNewRow(): boolean {
    const key = this.table()?.openKey
    return Boolean(key) && key === this.added
  }
  table(field = this.scanObj): InlineTable | undefined {
    return this.form.tables.get(field?.subform ?? '')?.inline
  }
  /** What the form or its open row holds in a field. */
  currentValue(of: 'content' | 'counter' = 'content'): string {
    const un = this.scanObj?.[of]?.un
    const table = this.table()
    const values = table ? table.openForm()?.values() : [this.form.listMap[un ?? '']?.formElements]
    return asText(values?.find((value) => value?.un === un)?.rv)
  }
  /** Whether codes are scanned into this field now: it is the row's or the form's own. */
  takes({ id }: Element): boolean {
    const table = this.table()
    const form = table ? table.openForm() : this.form
    const { content, counter } = this.scanObj!
    return [content, counter].some((item) => item && form?.idOf(item.un) === id)
  }
  /** Whether somebody has given what stands in the field: defaults and quotes come whenever they come. */
  private isGiven(): boolean {
    const { un } = this.scanObj!.content
    return this.currentValue() !== '' && this.form.inputLog.hasUserEntrySince(positionKey(un, this.table()?.openKey), 0)
  }

  /** Whether somebody has counted this article himself since, on the keys of its row. */
  isCountedSince({ text, since }: Scanned): boolean {
    const spot = positionKey(this.scanObj!.counter?.un ?? '', this.table()?.openKey)
    return this.currentValue() === text && this.form.inputLog.hasUserEntrySince(spot, since)
  }

  /** The place of the row that takes a code, or -1 for a new one; in the form itself 0. Or why nothing takes it. */
  find(code: string, appends: boolean): number | string {
    const { isSole, content } = this.scanObj!
    const table = this.table()
    const at = table ? this.rowFor(table, code, appends) : 0
    if (at < 0 && !appends) return isSole ? '列表中没有该数据' : '列表没有数据且未开启追加'
    const isElsewhere = table && (at < 0 || at !== table.openAt)
    const isFull = isElsewhere
      ? this.came === 'stayed' && !this.isAloneInRows
      : this.came !== 'chosen' && this.currentValue() !== code && this.isGiven()
    if (!isFull) return at
    if (this.isLast && this.came === 'stayed' && !this.isAloneInRows) return '已经是最后一个'
    const reason = this.isAloneInRows
      ? '这一行已有内容，请换一行或打开追加'
      : `${content.title}已有内容${this.isLast ? '' : '，请点下一个'}`
    return `${reason}；要更正，先点一下输入框`
  }
  /** The row that was added last is filled in first. */
  private rowFor(table: InlineTable, code: string, appends: boolean): number {
    const { isSole, content } = this.scanObj!
    const isFirst = this.isInNewRow && !this.isGiven()
    if (isFirst || (isSole && this.currentValue() === code)) return table.openAt
    return isSole ? table.findRow(content.un, code) : appends ? -1 : table.openAt
  }
  /** A row was added for a code, and is open. */
  noteAdded(): void {
    this.added = this.table()?.openKey
  }

  open(): Promise<boolean> {
    return this.show(this.hasOpened ? this.curIndex4ScanFieldList : firstToFill(this.scanFieldList))
  }
  /** `false`: a row that can't be left yet keeps it. */
  async show(index: number): Promise<boolean> {
    const before = this.table()
    const table = this.table(this.scanFieldList[index])
    if (before && before !== table) {
      if (!before.canLeaveRow()) return false
      before.close()
    }
    this.hasOpened = true
    this.curIndex4ScanFieldList = index
    const { subform, content, counter } = this.scanObj!
    this.form.visibleWhileScanning.value = [this.un, ...(subform ? [subform] : [content.un, counter?.un ?? ''])]
    const rows = table?.length ?? 0
    if (table && table.openAt < 0 && rows) await table.open(Math.min(Math.max(this.subformRowIndex, 0), rows - 1))
    return true
  }
  /** The user himself wants this field. */
  choose(index: number): void {
    if (index === this.curIndex4ScanFieldList) Object.assign(this, { came: 'chosen', added: undefined })
  }
  /** To the next field, after a code; behind the last one it stays. */
  async moveOn(): Promise<void> {
    if (this.takesAll) return
    this.came = !this.isLast && (await this.show(this.curIndex4ScanFieldList + 1)) ? 'moved' : 'stayed'
  }
  /** Keeps the field after a code. In a row, a different code replaces this one only after a tap on the input. */
  stay(): void {
    if (this.isAloneInRows) this.came = 'stayed'
    // At the last field 'stayed' remains, or the next code would start a new row.
    else if (this.table() && this.came === 'chosen') this.came = 'moved'
  }
  close(): void {
    this.subformRowIndex = this.table()?.openAt ?? 0
    this.table()?.close()
    this.form.visibleWhileScanning.value = undefined
  }
  serialize() {
    const { curIndex4ScanFieldList, came, added } = this
    return { curIndex4ScanFieldList, came, added, hasOpened: true, subformRowIndex: this.table()?.openAt ?? 0 }
  }
  deserialize(standing: ReturnType<ScanPlace['serialize']>): void {
    Object.assign(this, standing)
  }
}
