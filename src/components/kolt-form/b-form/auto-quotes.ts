/*
 * Sends the quotes and text searches of a record form to the server and writes the responses into
 * the form. A quote takes three steps: `requestQuote` sends the form data, `askTablesToKeep` lets
 * the user protect filled sub-form rows, and `convertQuoteData` applies the rest; `ChosenQuotes`
 * uses the same steps for manual quotes. `search` and `quote` return the tasks that still need
 * attention, marked 'answered', or an empty list. Both drop a response if `form.inputLog` has
 * become another object while they waited.
 */
import { matchQuotedRows } from '@/components/kolt-form/b-subform/response-rows'
import { isEmpty } from '@/components/kolt-form/collected-values'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { FillingQuote, RequestContext } from '@/components/kolt-form/form-types'
import { holdsFiles } from '@/components/kolt-form/media'
import { rowsOf } from '@/components/kolt-form/record-values'
import type { Task } from '@/components/kolt-form/tasks'
import type { FieldValue } from '@/components/kolt-form/types'
import { quiet, noOverlay, type ApiCallOptions } from '@/http/endpoints'
import { StaleDataError } from '@/submit/if-unchanged'
import { dialog, toast } from '@/shell/notices'
import type { RecordForm } from './record-form'

/** The response to a quote. */
interface QuoteResponse extends Pick<FillingQuote, 'updateSubDatas' | 'insertSubDatas'> {
  formDataJson?: string
}

const valuesIn = ({ formDataJson }: QuoteResponse): FieldValue[] =>
  parseJson<{ formElements?: FieldValue[] | null }>(formDataJson, {}).formElements ?? []

/** The unique name of a task's field, without that of its sub-form. */
const nameIn = ({ field }: Task): string => field.split('.').at(-1)!

/** Quotes that fill the form from other records, and searches for texts that match an entered one. */
export class AutoQuotes {
  constructor(private readonly form: RecordForm) {}

  /** The form that contains the field; `undefined` if its row is closed. */
  private formOf({ subformId = '', row }: Task) {
    return row ? this.form.tables.get(subformId)?.formOf(row) : this.form
  }
  private isTextUnchanged(task: Task): boolean {
    return this.formOf(task)?.listMap[nameIn(task)]?.formElements.sv === task.text
  }
  /**
   * Compares the text before the request, to spare a needless one, and again after it, because the
   * user can go on typing meanwhile. Several matches go back to the caller for a choice; one match
   * or none is settled here.
   */
  async search(task: Task): Promise<Task[]> {
    const { inputLog, extParam, tables, view } = this.form
    let found: string[] = []
    if (this.isTextUnchanged(task)) {
      const path = [extParam.bizId, task.functionId!]
      const query = { acture: 'fuzzyQuery', content: task.text }
      const response = await view.$d.api.form.quote.commongQuoteGET<{ items?: string[] } | null>(query, path, noOverlay)
      found = response?.items ?? []
    }
    if (inputLog !== this.form.inputLog) return []
    // The row was closed, so the user can't select a text: the entered one counts.
    if (!this.formOf(task)) inputLog.runAsResponseTo(task, () => tables.get(task.subformId!)?.runFollowUps(nameIn(task), task.row!))
    if (!this.isTextUnchanged(task)) return []
    if (found.length > 1) return [{ ...task, state: 'answered', found }]
    this.applySearchText(task, found[0] ?? task.text!)
    return []
  }
  applySearchText(task: Task, text: string): void {
    this.form.inputLog.runAsResponseTo(task, () => this.formOf(task)?.updateVal(nameIn(task), text, text, 'fuzzyQuote'))
  }

  /** Runs the quote of one field, in one row or several. */
  async quote(tasks: Task[], byTap: boolean): Promise<Task[]> {
    // The tasks must belong to the same field and function: the first one supplies both for the
    // whole request.
    const { form } = this
    const { inputLog, extParam } = form
    const { functionId = '', field: fireUn, subformId } = tasks[0]!
    const table = subformId ? form.listMap[subformId] : undefined
    const canAppend = !table || Boolean(table.funcInfo.canAPPEND)
    // If none of the rows exists any more, no request is sent.
    if (subformId && !form.rowNumbers(tasks).length) return []
    const sinceByRow = new Map(tasks.map(({ row, since }) => [row, since]))
    // Rows without a task of their own use the earliest time.
    const since = Math.min(...sinceByRow.values())
    const field = this.formOf(tasks[0]!)?.listMap[nameIn(tasks[0]!)]
    // Determined before the request, because the field can change while it runs. It only selects
    // the message for a tap without a match.
    const isBlank = field && !holdsFiles(field) && isEmpty(field.formElements.sv)
    // Created before the request, so that it describes the form as it was sent. For rows with the
    // times 7 and 4, `since` is 4.
    const requestContext = form.requestContextFor({ since, sinceByRow, round: Math.min(...tasks.map(({ round }) => round)) })
    const parameters = {
      acture: 'autoQuote',
      bindv: fireUn,
      needresp: byTap,
      dataState: extParam.from === 'flow' ? 'temp' : 'formal',
      appendSubData: canAppend,
    }
    const response = await this.requestQuote(tasks, parameters, tasks.some(({ isRepeated }) => isRepeated) ? quiet : undefined)
    if (inputLog !== form.inputLog) return []
    // Must precede `askTablesToKeep`, which chooses its wording by the rows to insert.
    if (!canAppend) delete response.insertSubDatas
    const quote = { fireUn, functionId }
    if (!response.formDataJson) {
      if (byTap) toast(isBlank ? '请先填写要查找的内容' : '没有找到匹配的数据')
      return tasks.flatMap((task) => this.handleNoMatch(task, quote))
    }
    const keptTables = await this.askTablesToKeep(response, quote, requestContext)
    this.convertQuoteData(response, quote, requestContext, keptTables)
    return []
  }
  /** No record matches the new value. Keeps the task if fields still contain data for the previous value. */
  private handleNoMatch(task: Task, quote: FillingQuote): Task[] {
    const { form } = this
    const isStillFilled = (key: string) => {
      // Keys look like 'table.column' or 'field'. A column counts only in the sub-form of the
      // task, and only while a row is open there.
      const [un = '', child] = key.split('.')
      const table = form.tables.get(un)
      if (child) return Boolean(task.subformId === un && table?.openRow?.form?.isQuoted(child))
      // `countReplacedRows` leaves out the rows that this quote created. With 5 rows and a count
      // of 3, two are left from the quote; with a count of 5, none.
      return table ? table.rows.list.length > table.countReplacedRows(quote) : form.isQuoted(un)
    }
    const left = form.tasks.findOutdatedFields(task).filter(isStillFilled)
    return left.length ? [{ ...task, state: 'answered', left }] : []
  }
  async requestQuote(tasks: Task[], parameters: object, options?: ApiCallOptions): Promise<QuoteResponse> {
    const { form } = this
    const { functionId = '', subformId } = tasks[0]!
    // Row numbers start at 1, the indexes in the request at 0: rows 1 and 3 become [0, 2]. For a
    // main-form field the parameter is omitted.
    const chooseDataNos = subformId && { chooseDataNos: form.rowNumbers(tasks).map((number) => number - 1) }
    const formDataJson = JSON.stringify(form.getFormData(false, 'quote'))
    const response = await form.view.$d.api.form.quote.commonQuote<QuoteResponse | null>(
      { ...parameters, formDataJson, ...(chooseDataNos || {}) },
      [form.extParam.bizId, functionId],
      { noNeedShowLoading: true, ...options },
    )
    // A null response becomes an empty one, which `quote` treats as no match.
    return response ?? {}
  }
  /** Before a quote replaces sub-form rows that it hasn't created itself, asks the user. Returns the sub-forms to keep. */
  async askTablesToKeep(response: QuoteResponse, quote: FillingQuote, requestContext: RequestContext): Promise<string[]> {
    const { tables, inputLog, tasks, titleOf } = this.form
    // Leaves out sub-forms with an entry since the request, and names that aren't sub-forms, whose
    // count is 0.
    const replaced = valuesIn(response)
      .filter(({ un }) => !inputLog.hasEntrySince(un, requestContext.since))
      .map(({ un }) => ({ un, count: tables.get(un)?.countReplacedRows(quote) ?? 0 }))
      .filter(({ count }) => count)
    if (!replaced.length) return []
    tasks.setLoadingOverlay(false)
    const isReplaced = replaced.some(({ un }) => response.insertSubDatas?.[un]?.length)
    const rows = replaced.map(({ un, count }) => `「${titleOf(un)}」中已填写的 ${count} 行`).join('、')
    const [outcome, confirmText] = isReplaced ? ['将被替换', '替换'] : ['将被清空', '清空']
    const isConfirmed = await dialog({ content: `${rows}${outcome}。`, confirmText, cancelText: '保留' })
    // A refusal keeps all the listed sub-forms; `quote` still applies the other values.
    if (!isConfirmed) return replaced.map(({ un }) => un)
    // On a handheld terminal, the user may have scanned codes into more rows while the confirmation was open.
    const hasMoreRows = replaced.some(({ un, count }) => tables.get(un)!.countReplacedRows(quote) > count)
    // If 3 rows were confirmed but 5 would now be lost, the answer no longer covers them, so the
    // user is asked again with the new count.
    return hasMoreRows ? this.askTablesToKeep(response, quote, requestContext) : []
  }
  convertQuoteData(response: QuoteResponse, quote: FillingQuote, requestContext: RequestContext, keptTables: string[] = []): void {
    const { updateSubDatas, insertSubDatas } = response
    const values = valuesIn(response).filter(({ un }) => !keptTables.includes(un))
    const [table = ''] = quote.fireUn.split('.')
    const sent = requestContext.rows?.[table] ?? []
    // Checked before anything is applied: if the returned rows don't match the sent ones, the
    // exception leaves the form without any of this data.
    if (matchQuotedRows(rowsOf({ formElements: values }, table), response, table, sent).isMisplaced) {
      const msg = '数据已被其他人修改，引用的内容没有填入，保存时将更新单据'
      toast(msg)
      throw new StaleDataError({ code: 500, msg }, true)
    }
    this.form.applyResponse(values, 'quote', { requestContext, quote: { ...quote, updateSubDatas, insertSubDatas } })
  }
}
