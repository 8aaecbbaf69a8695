import type { TableRecord, TTableColumn } from '@/components/trading/t-table/columns'
import { isNothing } from '@/utils/checks'
import { deepClone } from '@/utils/clone'
import type { RowEditing } from './open'

/**
 * The rows of a table while they are edited one by one. `form` is the displayed row; a new one (`_isNew`) is inserted when it is stored.
 * Incomplete new rows are appended as `notSave`, and are returned only if the user opens them again.
 */
export class EditedRows {
  rows: TableRecord[]
  at: number
  form: TableRecord = {}
  deleted: string[] = []
  /** Increases with each displayed row. */
  shown = 0
  private asShown = ''

  constructor(
    private readonly titles: readonly TTableColumn[],
    { tableData = [], currentIndex, isNew }: Pick<RowEditing, 'tableData' | 'currentIndex' | 'isNew'>,
  ) {
    this.rows = deepClone([...tableData])
    this.at = isNew ? this.rows.length : currentIndex
    this.load()
  }

  get isFirst(): boolean {
    return this.at <= 0
  }
  get isLast(): boolean {
    return this.at >= this.rows.length - 1
  }
  get isDirty(): boolean {
    return JSON.stringify(this.form) !== this.asShown
  }
  get isBlank(): boolean {
    return this.titles.every(({ field }) => isNothing(this.form[field]))
  }
  get result(): TableRecord[] {
    return this.rows.filter(({ notSave }) => !notSave)
  }

  private load() {
    const row = this.rows[this.at]
    delete row?.notSave
    this.show(row ? deepClone(row) : this.blank())
  }
  private blank(): TableRecord {
    return { ...Object.fromEntries(this.titles.map(({ field, editType }) => [field, editType === 'table' ? [] : ''])), _isNew: true }
  }
  private show(form: TableRecord) {
    this.form = form
    this.asShown = JSON.stringify(form)
    this.shown++
  }

  store() {
    const { _isNew, ...row } = deepClone(this.form)
    this.rows.splice(this.at, _isNew ? 0 : 1, row)
    this.load()
  }
  step(by: 1 | -1) {
    this.at += by
    this.load()
  }
  add() {
    this.at++
    this.show(this.blank())
  }
  /** Shows the previous row without storing the current one. */
  backWithoutSaving() {
    const { _isNew, ...row } = deepClone(this.form)
    if (_isNew) this.rows.push({ ...row, notSave: true })
    this.step(-1)
  }
  /** Returns `false` if no row is left. */
  remove(): boolean {
    const { _isNew, id } = this.form
    if (!_isNew) this.rows.splice(this.at, 1)
    if (!_isNew && id) this.deleted.push(id)
    if (_isNew || this.at >= this.rows.length) this.at = Math.max(0, this.at - 1)
    if (this.rows.length) this.load()
    // Input in a deleted row doesn't count as unsaved.
    else this.asShown = JSON.stringify(this.form)
    return this.rows.length > 0
  }
}
