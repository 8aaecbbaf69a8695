import { serverMessageOf } from '@/http/envelope'
import { notices, dismissToast, toast } from '@/shell/notices'
import { findChanges, findOverwrittenValues, findWritableChanges } from '../changes'
import { isEmpty } from '../collected-values'
import { positionKey } from '../input-log'
import type { SubformTable } from '../b-subform/subform-table'
import type { OverwrittenValue } from '../form-types'
import { rowsOf } from '../record-values'
import { recordAfterSave, rowVersions, idsOfNewRows, type SentRecord } from '../sent-record'
import type { FieldValue, FormDataRecord } from '../types'
import type { RecordForm } from './record-form'

/** A change by others: a newer version of the record, or none if it was deleted. */
interface RemoteUpdate {
  newer?: FormDataRecord
}

const recordDeletedMessage = '数据不存在，可能已被其他人删除。您填写的内容仍在页面上，可以复制后再离开。'

/** Handles changes that others save while the user fills in the form. */
export class RemoteChanges {
  /** The versions of the rows, after a newer version of the record was merged. */
  rowVersions?: Record<string, unknown>
  /** The version of the record for which the user has seen a message about changes by others. */
  private reportedRecord?: Partial<FormDataRecord>
  private pendingUpdate?: Promise<RemoteUpdate | undefined>

  constructor(private readonly form: RecordForm) {}

  private tables(): [un: string, table: SubformTable][] {
    return [...this.form.tables]
  }
  /** The values of all fields outside sub-forms; a record may omit empty ones. */
  private fieldValuesOf({ formElements = [] }: Partial<FormDataRecord>): FieldValue[] {
    const values = new Map(formElements.map((value) => [value.un, value]))
    const items = this.form.list.filter(({ elementName }) => elementName !== 'subform')
    return items.map(({ un }) => values.get(un) ?? { un, sv: null, rv: null })
  }
  /** The message about rows that the user has changed and others have deleted: a merge keeps them as new rows. */
  describeDeletedRows(newer: FormDataRecord, before: Partial<FormDataRecord> = this.form.record): string {
    const lines = this.tables().flatMap(([un, table]) => {
      const names = table.deletedRowNames(rowsOf(newer, un), rowsOf(before, un))
      return names.length ? `${this.form.titleOf(un)}中的“${names.join('”、“')}”已被其他人删除，您修改的内容将作为新行保存` : []
    })
    return lines.join('\n')
  }
  /** The message about other users' values that the user's own replace. */
  private describeOverwritten(newer: FormDataRecord, before: Partial<FormDataRecord>): string {
    const { listMap: fields, inputLog } = this.form
    const isShown = ({ un }: FieldValue) =>
      fields[un]!.funcInfo.canShow && !fields[un]!.elementConfig.el && !inputLog.isCalculated(positionKey(un))
    const own: OverwrittenValue[] = findOverwrittenValues(this.fieldValuesOf(newer), fields, { fields, sent: this.fieldValuesOf(before) })
      .filter(isShown)
      .map((value) => ({ title: fields[value.un]!.title, value }))
    const cells = this.tables().flatMap(([un, table]) =>
      table.overwrittenCells(rowsOf(newer, un), rowsOf(before, un)).map((it) => ({ ...it, row: `${this.form.titleOf(un)}“${it.row}”` })),
    )
    const lines = [...own, ...cells].map(({ row = '', title, value: { rv } }) => `${row}「${title}」：${isEmpty(rv) ? '已清空' : rv}`)
    return lines.length ? ['其他人填写的以下内容将不会保留：', ...lines].join('\n') : ''
  }
  /** The message about all changes that conflict. */
  describeConflicts(newer: FormDataRecord, before: Partial<FormDataRecord> = this.form.record): string {
    return [this.describeDeletedRows(newer, before), this.describeOverwritten(newer, before)].filter(Boolean).join('\n')
  }
  /**
   * Merges a newer version of the record into the form. What the user has changed since `before`, the record as it was loaded, stays; the
   * rest is replaced, and dependent values are computed again. Afterwards `getFormData` contains the new version, and `rowVersions` those
   * of the rows. Returns the message about conflicts.
   */
  merge(newer: FormDataRecord, before: Partial<FormDataRecord> = this.form.record): string {
    const { form } = this
    const conflicts = this.describeConflicts(newer, before)
    for (const [un, table] of this.tables()) table.mergeNewer(rowsOf(newer, un), rowsOf(before, un))

    const { listMap: fields } = form
    const stored = this.fieldValuesOf(newer)
    const basis = { values: this.fieldValuesOf(before), since: 0, isNewer: true }
    const { changes, mayFill } = findWritableChanges(stored, fields, { fields, inputLog: form.inputLog }, basis)
    for (const value of changes) {
      fields[value.un]!.formElements = value
      form.formData[value.un] = value.rv
      form.followUps.checkForChange(fields[value.un]!)
      if (form.failures[value.un]) form.checkField(value.un)
    }
    for (const { un } of changes) {
      form.followUps.calculate(fields[un]!, mayFill)
      form.followUps.recalculateRows(fields[un]!)
      if (fields[un]!.needComputed) form.pageComputed(fields[un]!)
    }
    const changedFields = new Set(findChanges(stored, fields, { fields }).map(({ un }) => un))
    for (const { un } of stored) fields[un]!.changed &&= changedFields.has(un)
    form.record = newer
    this.rowVersions = rowVersions(newer)
    form.tasks.retry()
    return conflicts
  }
  /** `stored` is the result of a save without a response: its new rows have ids now, and what was sent is no longer a change. */
  mergeStored(earlier: SentRecord, stored: FormDataRecord): void {
    const ids = idsOfNewRows(earlier, stored)
    for (const [, table] of this.tables()) table.assignIds(ids)
    this.merge(stored, recordAfterSave(this.form.record, earlier, ids))
  }

  reportDeleted(): void {
    this.form.view.$emit('gone')
    this.form.view.$page.frame?.showConfirm({ content: recordDeletedMessage, confirmText: '知道了', showCancelButton: false })
  }
  private async mergeAndReport(newer: FormDataRecord): Promise<void> {
    const content = ['数据已被其他人修改，单据已更新，请核对后再提交', this.merge(newer)].filter(Boolean).join('\n')
    // The user should see the new computed values.
    await this.form.waitUntilIdle()
    this.form.view.$page.frame?.showConfirm({ content, confirmText: '知道了', showCancelButton: false })
  }
  private async readUpdate(): Promise<RemoteUpdate | undefined> {
    const { extParam, view } = this.form
    if (!view.readStored || extParam.isEdit !== 'Update') return
    try {
      const newer = await view.readStored()
      return newer && String(newer.version) === String(this.form.record.version) ? undefined : { newer }
    } catch (failure) {
      if (!serverMessageOf(failure)) throw failure
    }
  }
  /** Rejects if the server doesn't respond. */
  private fetchUpdate(): Promise<RemoteUpdate | undefined> {
    return (this.pendingUpdate ??= this.readUpdate().finally(() => (this.pendingUpdate = undefined)))
  }
  /**
   * A computation was refused with this message. If others have changed the record, shows that instead, once: the next save merges the
   * changes.
   */
  async handleRefusal(serverMessage: string): Promise<void> {
    const { record } = this.form
    if (this.reportedRecord === record) return
    this.reportedRecord = record
    const update = await this.fetchUpdate().catch(() => undefined)
    if (!update) this.reportedRecord = undefined
    const conflictMessage =
      update?.newer && (this.describeDeletedRows(update.newer) || '数据已被其他人修改，您可以继续填写，保存时将更新单据')
    toast(update ? (conflictMessage ?? recordDeletedMessage) : serverMessage)
  }
  /** Merges what others have saved since the record was loaded; `true`: there were changes, which the user was shown. */
  async mergeNewer(): Promise<boolean> {
    const update = await this.fetchUpdate()
    // Saving an open row would overwrite the merged one.
    if (!update || (update.newer && this.tables().some(([, { openRow }]) => openRow))) return false
    // Hides the message of the refusal.
    dismissToast(notices.toast)
    if (update.newer) await this.mergeAndReport(update.newer)
    else this.reportDeleted()
    return true
  }
}
