import type { InlineTable } from '../b-subform/inline-table'
import type { RecordForm } from '../b-form/record-form'
import { isEmpty } from '../collected-values'
import type { AnyElement } from '../form-types'
import { sameFieldValue } from '../formUtils'
import { positionKey } from '../input-log'
import { wasQuoted } from '../quotes'
import type { SubformColumn } from '../types'
import type { Cell } from './find-row'
import { firstToFill, type ScanField } from './scanFields'
import type { Scanned } from './scanned'

/** The current scan field, and the value that the user has selected for correction. */
export class ScanPlace {
  curIndex4ScanFieldList = 0
  private hasOpened = false
  /** The row that was open when the panel was closed. */
  private lastRow?: { key: string; index: number }
  /** The position of the selected value. */
  private selected?: string

  constructor(
    readonly scanFieldList: ScanField[],
    private form: Pick<RecordForm, 'tables' | 'listMap' | 'inputLog' | 'visibleWhileScanning' | 'idOf' | 'copiedAt'>,
    /** Unique name of the scan element. */
    private un: string,
  ) {}

  get scanObj(): ScanField | undefined {
    return this.scanFieldList[this.curIndex4ScanFieldList]
  }
  get isLast(): boolean {
    return this.curIndex4ScanFieldList === this.scanFieldList.length - 1
  }
  /** The current field is the first one of its sub-form. */
  get isFirstField(): boolean {
    const { subform } = this.scanObj!
    return Boolean(subform) && this.scanFieldList.findIndex((field) => field.subform === subform) === this.curIndex4ScanFieldList
  }
  /** In a field of the form itself, each code replaces the previous one if it can't be meant for another field, and isn't counted. */
  get replacesPrevious(): boolean {
    const { subform, counter, autoJump2Next } = this.scanObj!
    return !subform && (!autoJump2Next || (this.scanFieldList.length === 1 && !counter))
  }
  indexOf(un?: string): number {
    return this.scanFieldList.findIndex((field) => field.un === un)
  }
  table(field = this.scanObj): InlineTable | undefined {
    return this.form.tables.get(field?.subform ?? '')?.inline
  }
  /** The form that contains the current field: that of the open row, or the record's. */
  private openForm(): Pick<RecordForm, 'listMap' | 'idOf'> | undefined {
    const table = this.table()
    return table ? table.openForm() : this.form
  }
  /** The current field, or its counter. */
  private element(part: 'content' | 'counter'): AnyElement | undefined {
    return this.openForm()?.listMap[this.scanObj?.[part]?.un ?? '']
  }
  /** The value of the current field, or of its counter, as a text. */
  currentValue(part: 'content' | 'counter' = 'content'): string {
    return String(this.element(part)?.formElements.rv ?? '')
  }
  /** Whether an element is the input of the current scan field or of its counter. */
  isCurrentInput({ id }: Element): boolean {
    const form = this.openForm()
    const { content, counter } = this.scanObj!
    return [content, counter].some((item) => item && form?.idOf(item.un) === id)
  }
  /** Identifies the current field in the open row, or in the form. */
  private get position(): string {
    return positionKey(this.scanObj!.content.un, this.table()?.openKey)
  }

  /** Whether the user has typed the count of this article in its row since the scan. */
  isCountedSince({ text, since }: Scanned): boolean {
    const counterKey = positionKey(this.scanObj!.counter?.un ?? '', this.table()?.openKey)
    return this.currentValue() === text && this.form.inputLog.hasUserEntrySince(counterKey, since)
  }
  /**
   * Whether the current value is empty, or neither scanned nor typed since the record was opened. A count that was typed in the panel enters
   * its value again. In a row, only defaults and quoted values are free: the others, of stored rows and of rows that a quote has created, are
   * the expected goods.
   */
  private isFree(): boolean {
    const item = this.element('content') as SubformColumn | undefined
    if (isEmpty(item?.formElements.rv)) return true
    const { formElements, wasChanged, default: start } = item!
    const { inputLog, copiedAt } = this.form
    if (inputLog.hasUserEntrySince(this.position, copiedAt)) return false
    const isDefault = wasChanged && start && sameFieldValue(start, formElements)
    const table = this.table()
    return !table || Boolean(isDefault) || (wasQuoted(formElements) && !table.isQuoted)
  }
  cell(appends: boolean): Cell {
    const { isSole, content } = this.scanObj!
    const table = this.table()
    return {
      title: content.title,
      isUnique: isSole,
      isFirstField: this.isFirstField,
      hasNextField: !this.isLast,
      appends,
      codes: table ? table.textsOf(content.un) : [this.currentValue()],
      openRow: table ? table.openAt : 0,
      isFree: this.isFree(),
      isReplaceable: this.selected === this.position || this.replacesPrevious,
    }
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
    await this.openRow()
    return true
  }
  /** If no row is open, opens the one that was open before, or the first one. */
  async openRow(): Promise<void> {
    const table = this.table()
    if (table && table.openAt < 0 && table.length) await table.open(table.indexNear(this.lastRow))
  }
  /** The next code replaces the current value. */
  select(): void {
    this.selected = this.position
  }
  deselect(): void {
    this.selected = undefined
  }
  private openedRow(): { key: string; index: number } | undefined {
    const table = this.table()
    return table?.openKey ? { key: table.openKey, index: table.openAt } : undefined
  }
  close(): void {
    this.lastRow = this.openedRow()
    this.deselect()
    this.table()?.close()
    this.form.visibleWhileScanning.value = undefined
  }
  serialize() {
    const { scanObj, hasOpened, selected, lastRow } = this
    return { un: scanObj?.un, hasOpened, selected, lastRow: this.openedRow() ?? lastRow }
  }
  deserialize({ un, ...saved }: ReturnType<ScanPlace['serialize']>): void {
    Object.assign(this, saved, { curIndex4ScanFieldList: this.indexOf(un) })
  }
}
