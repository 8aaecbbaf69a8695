import { defineComponent, markRaw, onBeforeUnmount, type PropType } from 'vue'
import { quotedRows } from '@/components/kolt-form/b-subform/answered-rows'
import { followUps } from '@/components/kolt-form/followUps'
import { parseJson } from '@/components/kolt-form/formUtils'
import { Giving, rowOf, spotOf, type Cause } from '@/components/kolt-form/giving'
import type { AnyElement, FillingQuote, MainForm, Question, SentRow } from '@/components/kolt-form/host'
import { filledFields, MissedQuotes, questionAbout } from '@/components/kolt-form/missed'
import { FormQueue, type AutoQuoteTask, type ComputeTask, type RowTask } from '@/components/kolt-form/queue'
import { collectForm, collectSubform, type CollectMode, type CollectOptions } from '@/components/kolt-form/collected-values'
import { SimilarTexts } from '@/components/kolt-form/similar'
import { rowsOf } from '@/components/kolt-form/record-values'
import { fieldKey } from '@/components/kolt-form/rights'
import type { FieldValue, FormDataRecord, FormElementRecord, SavedFormRecord, SubformColumn } from '@/components/kolt-form/types'
import { quiet, unveiled, type ApiCallOptions } from '@/http/endpoints'
import { refusalOf } from '@/http/envelope'
import { Outdated } from '@/sending/as-seen'
import { dialog, hideLoading, showLoading, toast } from '@/shell/notices'
import { onNetworkChange } from '@/shell/network'

/** The answer of a quote. */
interface QuoteAnswer extends Pick<FillingQuote, 'updateSubDatas' | 'insertSubDatas'> {
  formDataJson?: string
}

const valuesIn = ({ formDataJson }: QuoteAnswer): FieldValue[] =>
  parseJson<{ formElements?: FieldValue[] | null }>(formDataJson, {}).formElements ?? []

const roundOf = (causes: Cause[]): number => Math.min(...causes.map(({ round }) => round))

/** Values that the server fills in by itself: computations and quotes, one request at a time, all written through `updateVal`. */
export const serverValues = defineComponent({
  mixins: [followUps],
  props: {
    runningData: { type: Object as PropType<Partial<FormDataRecord>>, default: () => ({}) },
  },
  data: () => ({
    /** The stored state of the record on which the values stand. */
    record: {} as Partial<FormDataRecord>,
    queue: undefined as unknown as FormQueue,
    missed: new MissedQuotes(),
    giving: markRaw(new Giving()),
    hasLogin: false,
  }),
  created() {
    this.hasLogin = Boolean(this.vJWT)
    // Sums that have failed with the connection or the login.
    onBeforeUnmount(onNetworkChange((connected) => connected && this.queue.retry()))
    onBeforeUnmount(this.$page.events.on('show', () => this.vJWT && this.queue.retry()))
    this.startAnew()
  },
  beforeUnmount() {
    this.queue.close()
  },
  methods: {
    /** What was asked, given or missed belongs to the record that stood there until now. */
    startAnew(): void {
      this.queue?.close()
      this.queue = markRaw(
        new FormQueue({
          compute: (tasks) => this.doComputed(tasks),
          autoQuote: (tasks, byTap) => this.doQuote(tasks, byTap),
          quoteMissed: (task) => this.missed.add(task, this.titleOf(task.triggerUn), this.isOld(task)),
          uncomputed: (tasks) => {
            // Every row looks at them.
            if (tasks.length || this.missed.uncomputed.length)
              this.missed.uncomputed = tasks.map((task) => ({ ...task, title: this.titleOf(task.un) }))
          },
          isHeld: () => this.hasMapInGetLocation(),
          busy: (busy) => (busy ? showLoading('努力加载中~', false) : hideLoading()),
        }),
      )
      this.missed = new MissedQuotes()
      this.giving = markRaw(new Giving())
      this.similar = new SimilarTexts(this.host, this.findSimilar)
    },
    /** The form's values; `onlyChanged` for the save of a stored record. */
    getFormData(onlyChanged = false, mode?: CollectMode, more?: Pick<CollectOptions, 'subformDefaultData'>): SavedFormRecord {
      const options = { onlyChanged, mode: mode ?? this.extParam.isEdit, ...more }
      return collectForm(
        this.list as FormElementRecord[],
        options,
        this.isNew() ? null : this.record.version,
        (item) => this.fields.get(item.un)?.getFormData?.(options) ?? collectSubform(item, item.rowCache ?? [], [], options),
      )
    },
    /** The keys of fields that the user can't write, unless he chooses what they take over. */
    fixedKeys(): string[] {
      const isFixed = ({ un, funcInfo }: AnyElement) => !funcInfo.canEdit && !funcInfo.canShowQuote && un !== 'id' && un !== 'row_no'
      const all = (this.list as FormElementRecord[]).flatMap((item): AnyElement[] => [item, ...(item.childWidget ?? [])])
      return all.filter(isFixed).map((item) => fieldKey(item as SubformColumn))
    },

    idle(): Promise<boolean> {
      return this.queue.idle()
    },
    /** The rows of every sub-form as a request is about to send them. */
    sentRows(): Record<string, SentRow[]> {
      return Object.fromEntries([...this.fields].flatMap(([un, field]) => (field.sentRows ? [[un, field.sentRows()]] : [])))
    },
    /** The whole form, as an answer will speak of it. */
    ask({ since, round, sinceIn }: Cause & Pick<Question, 'sinceIn'>): Question {
      return { ...this.question(), since, round, sinceIn, rows: this.sentRows() }
    },

    pageComputed(item: AnyElement, row = rowOf(item), rowsDeleted?: true): void {
      const { parentWidgetId: subformId } = item as Partial<SubformColumn>
      const task = { un: fieldKey(item as SubformColumn), subformId, row, ...this.giving.cause }
      this.queue.addComputed(rowsDeleted ? { ...task, rowsDeleted } : task)
    },
    /** Works out anew all that the server computes. */
    computeAll(): void {
      const rows = this.sentRows()
      for (const item of this.list) {
        if (item.needComputed) this.pageComputed(item)
        const columns = (item.childWidget ?? []).filter(({ needComputed }) => needComputed)
        for (const column of columns) for (const { key } of rows[item.un] ?? []) this.pageComputed(column, key)
      }
    },
    async doComputed(tasks: ComputeTask[]): Promise<void> {
      const subforms = [...new Set(tasks.map(({ subformId }) => subformId).filter((un) => un !== undefined))]
      const rowNumber = subforms.map((unqiueName) => {
        const rows = tasks.filter(({ subformId }) => subformId === unqiueName)
        return { unqiueName, rowNumber: this.rowNumbers(rows) }
      })
      const subDataDel = tasks.some(({ rowsDeleted }) => rowsDeleted)
      const { giving } = this
      const question = this.ask({ since: Math.max(...tasks.map(({ since }) => since)), round: roundOf(tasks) })
      const parameters = {
        acture: 'pageCalculate',
        proceed: false,
        formData: JSON.stringify(this.getFormData()),
        startUniqueName: [...new Set(tasks.map(({ un }) => un))].join(),
        ...(rowNumber.length && { rowNumber: JSON.stringify(rowNumber) }),
        ...((rowNumber.length || subDataDel) && { subDataDel }),
      }
      const path = [this.extParam.bizId, this.extParam.functionId]
      const answer = await this.$d.api.form
        .saveForm<{ formData?: { formElements?: FieldValue[] } }>(parameters, path, { ...unveiled, no500Tips: true })
        .catch((failure) => {
          const words = refusalOf(failure)
          if (words && !failure.told && (this.vJWT || !this.hasLogin)) void (this.host as MainForm).newer.noteRefusal(words)
          throw failure
        })
      if (giving !== this.giving) return
      this.takeAnswer(answer?.formData?.formElements ?? [], 'computed', { question })
    },

    /** The present numbers of the rows that these tasks are about. */
    rowNumbers(tasks: Pick<RowTask, 'subformId' | 'row'>[]): number[] {
      const numbers = tasks.map(({ subformId = '', row }) => this.fields.get(subformId)?.getRowNoByRowNoId?.(row))
      return [...new Set(numbers)].filter((number) => number !== undefined)
    },

    quoteTask(item: AnyElement, row = rowOf(item), functionId = item.quoteInfo!.functionId!): AutoQuoteTask {
      const { parentWidgetId: subformId } = item as Partial<SubformColumn>
      return { functionId, triggerUn: fieldKey(item as SubformColumn), subformId, row, ...this.giving.cause }
    },
    /** Its fields may still hold what belonged to the value before, unless somebody has filled them in since. */
    isOld({ row, since }: AutoQuoteTask): (key: string) => boolean {
      return (key) => {
        const [un = '', child] = key.split('.')
        return !this.giving.isSince(child ? spotOf(child, row) : un, since)
      }
    },
    quoteMissed(item: AnyElement): void {
      const task = this.quoteTask(item)
      this.missed.add(task, item.title, this.isOld(task))
    },
    addQuote(item: AnyElement, row?: string): void {
      if (this.giving.isEndless) return
      const task = this.quoteTask(item, row)
      this.missed.drop(task)
      this.queue.addQuote(task)
    },
    async doQuote(tasks: AutoQuoteTask[], byTap: boolean): Promise<void> {
      const { functionId, triggerUn, subformId } = tasks[0]!
      const table = subformId ? this.listMap[subformId] : undefined
      const canAppend = !table || Boolean(table.funcInfo.canAPPEND)
      if (subformId && !this.rowNumbers(tasks).length) return
      const { giving } = this
      const sinceIn = new Map(tasks.map(({ row, since }) => [row, since]))
      // It tells nothing of other rows than its own: for them the first one counts.
      const question = this.ask({ since: Math.min(...sinceIn.values()), sinceIn, round: roundOf(tasks) })
      const parameters = {
        acture: 'autoQuote',
        bindv: triggerUn,
        needresp: byTap,
        dataState: this.extParam.from === 'flow' ? 'temp' : 'formal',
        appendSubData: canAppend,
      }
      const answer = await this.askQuote(tasks, parameters, tasks.some(({ isQuiet }) => isQuiet) ? quiet : undefined)
      if (giving !== this.giving) return
      if (!canAppend) delete answer.insertSubDatas
      const quote = { fireUn: triggerUn, functionId }
      if (!answer.formDataJson) {
        if (byTap) toast('没有找到匹配的数据')
        for (const task of tasks) this.noteUnmatched(task, quote)
        return
      }
      const kept = await this.keptTables(answer, quote, question)
      this.convertQuoteData(answer, quote, question, kept)
    },
    /** Nothing belongs to the new value: the fields may still hold what belonged to the one before. */
    noteUnmatched(task: AutoQuoteTask, quote: FillingQuote): void {
      const isOld = this.isOld(task)
      const isLeft = (key: string) => {
        if (key === task.triggerUn || !isOld(key)) return false
        const [un = '', child] = key.split('.')
        const field = this.fields.get(un)
        if (child) return Boolean(task.subformId === un && field?.openForm?.()?.isQuoted(child))
        return field?.ownRows ? field.sentRows!().length > field.ownRows(quote) : this.isQuoted(un)
      }
      if (filledFields(task.functionId).some(isLeft)) this.missed.add(task, this.titleOf(task.triggerUn), isLeft)
    },
    async askQuote(tasks: AutoQuoteTask[], parameters: object, options?: ApiCallOptions): Promise<QuoteAnswer> {
      const { functionId, subformId } = tasks[0]!
      const chooseDataNos = subformId && { chooseDataNos: this.rowNumbers(tasks).map((number) => number - 1) }
      const formDataJson = JSON.stringify(this.getFormData(false, 'quote'))
      const answer = await this.$d.api.form.quote.commonQuote<QuoteAnswer | null>(
        { ...parameters, formDataJson, ...(chooseDataNos || {}) },
        [this.extParam.bizId, functionId],
        { noNeedShowLoading: true, ...options },
      )
      return answer ?? {}
    },
    /** A quote puts its rows in place of a table's: those that it has not brought itself go only when the user says so. */
    async keptTables(answer: QuoteAnswer, quote: FillingQuote, question: Question): Promise<string[]> {
      const tables = valuesIn(answer)
        .filter(({ un }) => un in this.listMap && !this.giving.isSince(un, question.since))
        .map(({ un }) => ({ un, count: this.fields.get(un)?.ownRows?.(quote) ?? 0 }))
        .filter(({ count }) => count)
      if (!tables.length) return []
      hideLoading()
      const isReplaced = tables.some(({ un }) => answer.insertSubDatas?.[un]?.length)
      const rows = tables.map(({ un, count }) => `「${this.titleOf(un)}」中已填写的 ${count} 行`).join('、')
      const [outcome, confirmText] = isReplaced ? ['将被替换', '替换'] : ['将被清空', '清空']
      return (await dialog({ content: `${rows}${outcome}。`, confirmText, cancelText: '保留' })) ? [] : tables.map(({ un }) => un)
    },
    convertQuoteData(answer: QuoteAnswer, quote: FillingQuote, question: Question, kept: string[] = []): void {
      const { updateSubDatas, insertSubDatas } = answer
      const values = valuesIn(answer).filter(({ un }) => !kept.includes(un))
      const [table = ''] = quote.fireUn.split('.')
      const sent = question.rows?.[table] ?? []
      if (quotedRows(rowsOf({ formElements: values }, table), answer, table, sent).isMisplaced) {
        const msg = '数据已被其他人修改，引用的内容没有填入，保存时将更新单据'
        toast(msg)
        throw new Outdated({ code: 500, msg }, true)
      }
      this.takeAnswer(values, 'quote', { question, quote: { ...quote, updateSubDatas, insertSubDatas } })
    },
    titleOf(key: string): string {
      const [un = '', child] = key.split('.')
      const item = this.listMap[un] as FormElementRecord | undefined
      return (child ? item?.childWidgetMap?.[child] : item)?.title ?? ''
    },
    /** Asks once more for the quotes without an answer. */
    retryQuotes(): void {
      const isThere = (task: AutoQuoteTask) => !task.subformId || this.rowNumbers([task]).length > 0
      const missed = this.missed.list.filter(isThere)
      this.missed.list = missed.filter(({ triggerUn }) => this.similar.hasNoAnswer(triggerUn))
      for (const task of missed) if (!this.missed.list.includes(task)) this.queue.addQuote({ ...task, isQuiet: true })
    },
    /** Before a save: asks once more for what has no answer yet, and the user about what then has none either. */
    async settle(): Promise<boolean> {
      this.retryQuotes()
      const uncomputed = await this.queue.settle()
      // The server refuses this save, which brings the login page; after it the same save asks again.
      if (this.hasLogin && !this.vJWT) return true
      const { list } = this.missed
      // What others have changed may be the reason.
      if ((uncomputed.length || list.length) && (await (this.host as MainForm).newer.catchUp().catch(() => false))) return false
      if (uncomputed.length) {
        const names = [...new Set(uncomputed.map(({ un }) => `「${this.titleOf(un)}」`))].join('、')
        toast(`由${names}计算的数据没有更新，请稍后重试`)
        return false
      }
      if (!list.length) return true
      const numberOf = (task: AutoQuoteTask) => this.rowNumbers([task])[0]
      if (!(await dialog(questionAbout(list, this.titleOf, numberOf)))) return false
      this.missed.list = []
      for (const { fields, row } of list) this.empty(fields, row)
      return this.settle()
    },
    empty(keys: string[], row?: string): void {
      for (const key of keys) {
        const [un = '', child] = key.split('.')
        if (this.listMap[un]?.elementName === 'subform') this.fields.get(un)?.empty?.(row, child)
        else this.updateVal(un, null, null, 'fireComputed')
      }
    },
  },
})
