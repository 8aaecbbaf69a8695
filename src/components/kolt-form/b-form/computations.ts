/*
 * Turns a batch of open sum tasks into one request that carries the whole form, and hands the
 * returned values to `applyResponse`. `requestAllSums` sends nothing itself: it queues tasks
 * through `pageComputed`, and `RecordForm.request` passes queued sums to `requestSums`. No state
 * is kept here; the form's `inputLog` object decides whether a response still counts.
 */
import type { Task } from '@/components/kolt-form/tasks'
import type { FieldValue } from '@/components/kolt-form/types'
import { noOverlay } from '@/http/endpoints'
import { serverMessageOf } from '@/http/envelope'
import type { RecordForm } from './record-form'

/** Requests the values that the server computes from a form. */
export class Computations {
  constructor(private readonly form: RecordForm) {}

  async requestSums(tasks: Task[]): Promise<void> {
    const { form } = this
    const { inputLog, extParam, view } = form
    const subforms = [...new Set(tasks.map(({ subformId }) => subformId).filter((un) => un !== undefined))]
    const rowNumber = subforms.map((unqiueName) => {
      const rows = tasks.filter(({ subformId }) => subformId === unqiueName)
      return { unqiueName, rowNumber: form.rowNumbers(rows) }
    })
    const subDataDel = tasks.some(({ rowsDeleted }) => rowsDeleted)
    // The newest input of the batch counts, but the lowest round: tasks with `since` 4 and 7 and
    // rounds 3 and 1 give 7 and 1.
    const since = Math.max(...tasks.map((task) => task.since))
    const requestContext = form.requestContextFor({ since, round: Math.min(...tasks.map(({ round }) => round)) })
    const parameters = {
      acture: 'pageCalculate',
      proceed: false,
      formData: JSON.stringify(form.getFormData()),
      startUniqueName: [...new Set(tasks.map(({ field }) => field))].join(),
      ...(rowNumber.length && { rowNumber: JSON.stringify(rowNumber) }),
      ...((rowNumber.length || subDataDel) && { subDataDel }),
    }
    const path = [extParam.bizId, extParam.functionId]
    const response = await view.$d.api.form
      .saveForm<{ formData?: { formElements?: FieldValue[] } }>(parameters, path, { ...noOverlay, no500Tips: true })
      .catch((failure) => {
        const words = serverMessageOf(failure)
        // A form that had a login and has lost it skips this. The failure is rethrown either way,
        // so the batch doesn't pass as done.
        if (words && !failure.isReported && (view.vJWT || !form.hasLogin)) void form.remoteChanges.handleRefusal(words)
        throw failure
      })
    // `close` and a restore replace the `InputLog`, so a response to an earlier request is
    // dropped.
    if (inputLog === form.inputLog) form.applyResponse(response?.formData?.formElements ?? [], 'computed', { requestContext })
  }
  requestAllSums(): void {
    const { form } = this
    const rows = form.sentRows()
    for (const item of form.list) {
      if (item.needComputed) form.pageComputed(item)
      const columns = (item.childWidget ?? []).filter(({ needComputed }) => needComputed)
      for (const column of columns) for (const { key } of rows[item.un] ?? []) form.pageComputed(column, key)
    }
  }
}
