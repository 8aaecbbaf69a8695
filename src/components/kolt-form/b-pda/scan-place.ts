import type { InlineTable } from '../b-subform/inline-table'
import { positionKey } from '../input-log'
import type { RecordForm } from '../b-form/record-form'
import { firstToFill, type ScanField } from './scanFields'
import type { Scanned } from './scanned'

const asText = (value: unknown): string => (value === null || value === undefined ? '' : String(value))

/** Selects the field for the next scanned code, and in a sub-form the row. */
export class ScanPlace {
  curIndex4ScanFieldList = 0
  private hasOpened = false
  /** Index of the row that was open when the panel was closed. */
  private subformRowIndex = 0
  /** How the current field was reached: existing input is overwritten only if the user has selected the field. */
  private came: 'chosen' | 'moved' | 'stayed' = 'chosen'
  /** The key of the row that was added last, until the user selects its first scan field. */
  private added?: string

  constructor(
    readonly scanFieldList: ScanField[],
    private form: Pick<RecordForm, 'tables' | 'listMap' | 'inputLog' | 'visibleWhileScanning' | 'idOf'>,
    /** Unique name of the scan element. */
    private un: string,
  ) {}

  get scanObj(): ScanField | undefined {
    return this.scanFieldList[this.curIndex4ScanFieldList]
  }
  get isLast(): boolean {
    return this.curIndex4ScanFieldList === this.scanFieldList.length - 1
  }
  /** The only scan field of its sub-form: every code can have its own row. */
  get isOnlyFieldOfRow(): boolean {
    const subform = this.scanObj?.subform
    return Boolean(subform) && this.scanFieldList.filter((field) => field.subform === subform).length === 1
  }
  /** The only scan field, outside sub-forms and without a counter: every code replaces the previous one. */
  get replacesPrevious(): boolean {
    const { subform, counter } = this.scanObj!
    return this.scanFieldList.length === 1 && !subform && !counter
  }
  /** The open row was added for the previous code. */
  get isInNewRow(): boolean {
    const key = this.table()?.openKey
    return Boolean(key) && key === this.added
  }
  table(field = this.scanObj): InlineTable | undefined {
    return this.form.tables.get(field?.subform ?? '')?.inline
  }
  /** The value of the current field, or of its counter, in the form or the open row. */
  currentValue(part: 'content' | 'counter' = 'content'): string {
    const un = this.scanObj?.[part]?.un
    const table = this.table()
    const values = table ? table.openForm()?.values() : [this.form.listMap[un ?? '']?.formElements]
    return asText(values?.find((value) => value?.un === un)?.rv)
  }
  /** Whether an element is the input of the current scan field or of its counter. */
  isCurrentInput({ id }: Element): boolean {
    const table = this.table()
    const form = table ? table.openForm() : this.form
    const { content, counter } = this.scanObj!
    return [content, counter].some((item) => item && form?.idOf(item.un) === id)
  }
  /** Whether the user has entered the current value: defaults and quotes can arrive at any time. */
  private isUserEntered(): boolean {
    const { un } = this.scanObj!.content
    return this.currentValue() !== '' && this.form.inputLog.hasUserEntrySince(positionKey(un, this.table()?.openKey), 0)
  }

  /** Whether the user has typed the count of this article in its row since the scan. */
  isCountedSince({ text, since }: Scanned): boolean {
    const counterKey = positionKey(this.scanObj!.counter?.un ?? '', this.table()?.openKey)
    return this.currentValue() === text && this.form.inputLog.hasUserEntrySince(counterKey, since)
  }

  /** The index of the row for a code, -1 for a new row, 0 in the form itself; or a message if the code can't be entered. */
  find(code: string, appends: boolean): number | string {
    const { isSole, content } = this.scanObj!
    const table = this.table()
    const rowIndex = table ? this.findRowIndex(table, code, appends) : 0
    if (rowIndex < 0 && !appends) return isSole ? '列表中没有该数据' : '列表没有数据且未开启追加'
    const isOtherRow = table && (rowIndex < 0 || rowIndex !== table.openAt)
    const isOccupied = isOtherRow
      ? this.came === 'stayed' && !this.isOnlyFieldOfRow
      : this.came !== 'chosen' && this.currentValue() !== code && this.isUserEntered()
    if (!isOccupied) return rowIndex
    if (this.isLast && this.came === 'stayed' && !this.isOnlyFieldOfRow) return '已经是最后一个'
    const reason = this.isOnlyFieldOfRow
      ? '这一行已有内容，请换一行或打开追加'
      : `${content.title}已有内容${this.isLast ? '' : '，请点下一个'}`
    return `${reason}；要更正，先点一下输入框`
  }
  /** The row that was added last is filled first. */
  private findRowIndex(table: InlineTable, code: string, appends: boolean): number {
    const { isSole, content } = this.scanObj!
    const isFirst = this.isInNewRow && !this.isUserEntered()
    if (isFirst || (isSole && this.currentValue() === code)) return table.openAt
    return isSole ? table.findRow(content.un, code) : appends ? -1 : table.openAt
  }
  /** Call this when a row was added for a code and is open. */
  noteAdded(): void {
    this.added = this.table()?.openKey
  }

  open(): Promise<boolean> {
    return this.show(this.hasOpened ? this.curIndex4ScanFieldList : firstToFill(this.scanFieldList))
  }
  /** `false`: a row can't be left yet, so its field stays. */
  async show(index: number): Promise<boolean> {
    const previousTable = this.table()
    const table = this.table(this.scanFieldList[index])
    if (previousTable && previousTable !== table) {
      await previousTable.waitForLocation()
      if (!previousTable.canLeaveRow()) return false
      previousTable.close()
    }
    this.hasOpened = true
    this.curIndex4ScanFieldList = index
    const { subform, content, counter } = this.scanObj!
    this.form.visibleWhileScanning.value = [this.un, ...(subform ? [subform] : [content.un, counter?.un ?? ''])]
    const rows = table?.length ?? 0
    if (table && table.openAt < 0 && rows) await table.open(Math.min(Math.max(this.subformRowIndex, 0), rows - 1))
    return true
  }
  /** The user has selected this field. If it is the first scan field of a row, the next code may start a new row. */
  choose(index: number): void {
    if (index !== this.curIndex4ScanFieldList) return
    this.came = 'chosen'
    if (this.scanFieldList[index - 1]?.subform !== this.scanObj?.subform) this.added = undefined
  }
  /** Goes to the next field after a code, but stays at the last one. */
  async moveOn(): Promise<void> {
    if (this.replacesPrevious) return
    this.came = !this.isLast && (await this.show(this.curIndex4ScanFieldList + 1)) ? 'moved' : 'stayed'
  }
  /** Keeps the field after a code. In a row, a different code replaces this one only after a tap on the input. */
  stay(): void {
    if (this.isOnlyFieldOfRow) this.came = 'stayed'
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
  deserialize(saved: ReturnType<ScanPlace['serialize']>): void {
    Object.assign(this, saved)
  }
}
