import type { Page } from '@/shell/page'
import { toast } from '@/shell/notices'
import { checkUploads } from '@/utils/uploads'
import { positionKey } from '../input-log'
import { notLocated, parsePlace } from '../places'
import type { RowForm } from '../b-subform-row/row-form'
import type { FieldValue } from '../types'
import { editorParam, type SubformEditorParam } from './row-editor'
import { keyOf, numberRows, valuesOf } from './subform-rows'
import type { SubformTable } from './subform-table'

/** Milliseconds that a row waits for its place if the previous row got none, such as in a hall without GPS. */
const shortWait = 500
/** The same if the position is known, and only its address is loading. */
const addressWait = 2000
let hasFoundNoPlace = false

/** A sub-form while codes are scanned into it: one open row replaces the table. */
export class InlineTable {
  /** The parameters for the form of the open row. */
  param?: SubformEditorParam
  /** Grows with every row that has been opened. */
  openCount = 0
  touchStart?: Touch
  /** Resolves when the row that was opened last is rendered, or closed before that. */
  opened = Promise.resolve()
  private onOpened?: () => void

  constructor(
    readonly table: SubformTable,
    readonly page: Page,
  ) {}

  /** The index of the open row, or -1. */
  get openAt(): number {
    const { openRow, rows } = this.table
    return this.param && openRow ? rows.indexOf(openRow.key) : -1
  }
  get openKey(): string | undefined {
    return this.param && this.table.openRow?.key
  }
  /** A quote has created the open row: its values are the expected goods. */
  get isQuoted(): boolean {
    return this.table.creatingQuotes.has(this.openKey ?? '')
  }
  get length(): number {
    return this.table.rows.list.length
  }
  openForm(): RowForm | undefined {
    return this.table.openRow?.form
  }
  /** False while files of the open row aren't saved, because closing would discard them; the user sees a message. */
  canLeaveRow(wait?: string): boolean {
    const form = this.openForm()
    return !form || checkUploads(form.view, wait)
  }
  /** Waits until the open row is located: if it closed earlier, it would lose its place. */
  async waitForLocation(isSilent = false): Promise<void> {
    const form = this.openForm()
    if (!form?.isLocatingMap()) return
    if (!isSilent) toast('地图正在定位中，请稍等。')
    const start = Date.now()
    const isTooLong = () => hasFoundNoPlace && Date.now() - start >= (form.hasPosition ? addressWait : shortWait)
    while (form.isLocatingMap() && !isTooLong()) await new Promise<void>((done) => this.page.after(200, done))
    hasFoundNoPlace = form.isLocatingMap() || form.values().some(({ sv }) => parsePlace(sv)?.address === notLocated)
  }
  /** `false`: the previous row can't be left, or there is no such row. */
  async open(index: number, actionFrom?: SubformEditorParam['actionFrom']): Promise<boolean> {
    if (index === this.openAt) return this.opened.then(() => true)
    const { table, page } = this
    const row = table.rows.list[index]
    if (!row || !this.canLeaveRow()) return false
    this.saveOpenRow()
    this.onOpened?.()
    table.openRow = { key: keyOf(row) }
    this.param = editorParam(table.rows, row, page.access, actionFrom)
    this.opened = new Promise<void>((done) => (this.onOpened = done))
    await this.opened
    return true
  }
  /** The form of the open row is ready. */
  ready(form: RowForm): void {
    const { openRow, rows } = this.table
    if (openRow) openRow.form = form
    form.applyResponse(valuesOf(rows.list[this.openAt] ?? {}))
    this.openCount++
    this.onOpened?.()
  }
  saveOpenRow(): void {
    const { openRow } = this.table
    if (openRow?.form) this.table.takeRow(openRow.key, openRow.form.values())
  }
  /** Adds a row with these values, which count as input, at the end and opens it; `false` if there is none. */
  async append(values: FieldValue[]): Promise<boolean> {
    const { rows, form } = this.table
    const row = this.canLeaveRow() && rows.make(values)
    if (!row) return false
    for (const { un } of values) form.inputLog.note(positionKey(un, keyOf(row)))
    const index = rows.list.length
    rows.set(numberRows([...rows.list, row], index))
    return this.open(index, 'add')
  }
  close(): void {
    this.saveOpenRow()
    this.table.openRow = undefined
    this.param = undefined
    this.onOpened?.()
  }
  /** Closes the open row without saving it if a response has removed it. */
  closeRemovedRow(): void {
    if (!this.param || this.openAt >= 0) return
    this.table.openRow = undefined
    this.param = undefined
    this.openCount++
    this.onOpened?.()
  }
  defaultValues(): FieldValue[] {
    return valuesOf(this.table.rows.make() ?? {})
  }
  /** The texts of a column, including the input in the open row. */
  textsOf(un: string): string[] {
    return this.table.currentRows().map((row) => String(row[un]?.formElements.rv ?? ''))
  }
  /** The index of a row that was open before, or of the one that has replaced it. */
  indexNear(row?: { key: string; index: number }): number {
    const index = this.table.rows.indexOf(row?.key)
    return index < 0 ? Math.min(row?.index ?? 0, this.length - 1) : index
  }

  step(by: 1 | -1): void {
    const { scanners, visibleWhileScanning } = this.table.form
    scanners.get(visibleWhileScanning.value?.[0] ?? '')?.changeRow(() => this.openNext(by))
  }
  private async openNext(by: 1 | -1): Promise<void> {
    // The panel has moved on to another sub-form, or a response has removed the row.
    if (this.openAt < 0) return
    const index = this.openAt + by
    if (index < 0) toast('当前已经是第一页')
    else if (index >= this.length) toast('当前已经是最后一页')
    else if (this.canLeaveRow()) {
      toast(by > 0 ? '正在显示下一条数据' : '正在显示上一条数据')
      await this.open(index)
    }
  }
  /** A swipe opens the next or previous row. */
  endTouch({ changedTouches: [end] }: TouchEvent): void {
    const { touchStart } = this
    if (!end || !touchStart) return
    const [x, y] = [end.clientX - touchStart.clientX, end.clientY - touchStart.clientY]
    if (Math.abs(x) > 50 && Math.abs(x) > 2 * Math.abs(y)) this.step(x > 0 ? -1 : 1)
  }
}
