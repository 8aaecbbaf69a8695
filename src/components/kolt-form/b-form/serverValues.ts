/*
 * Gives a form the values that the server works out: sums, quotes and text searches.
 * `pageComputed`, `addQuote` and `addSearch` put tasks into the `FormTasks` queue, and `request`
 * sends a batch by the kind of its first task. Sums and quotes hand their values to `takeAnswer`,
 * a found text goes through `updateVal`. `giving` supplies the cause stamped on new tasks and also
 * marks the present record: a request remembers the object and compares it when the answer
 * arrives. `settle` belongs before a save and returns whether the save may go on.
 */
import { defineComponent, markRaw, onBeforeUnmount, type PropType } from 'vue'
import { quotedRows } from '@/components/kolt-form/b-subform/answered-rows'
import { followUps } from '@/components/kolt-form/followUps'
import { parseJson } from '@/components/kolt-form/formUtils'
import { Giving, rowOf, type Cause } from '@/components/kolt-form/giving'
import type { AnyElement, FillingQuote, FormHost, MainForm, Question, SentRow } from '@/components/kolt-form/host'
import { filledFields } from '@/components/kolt-form/filled-fields'
import { FormTasks, type Task } from '@/components/kolt-form/tasks'
import { collectForm, collectSubform, type CollectMode, type CollectOptions } from '@/components/kolt-form/collected-values'
import { rowsOf } from '@/components/kolt-form/record-values'
import { fieldKey } from '@/components/kolt-form/rights'
import type { FieldValue, FormDataRecord, FormElementRecord, SavedFormRecord, SubformColumn } from '@/components/kolt-form/types'
import { quiet, unveiled, type ApiCallOptions } from '@/http/endpoints'
import { refusalOf } from '@/http/envelope'
import { Outdated } from '@/sending/as-seen'
import { dialog, toast } from '@/shell/notices'
import { onNetworkChange } from '@/shell/network'
import { wishes } from '@/shell/wishes'

/** The answer of a quote. */
interface QuoteAnswer extends Pick<FillingQuote, 'updateSubDatas' | 'insertSubDatas'> {
  /**
   * The values as JSON text; `doQuote` takes a missing or empty one as no match.
   */
  formDataJson?: string
}

/**
 * Missing or null `formElements` give an empty list, so callers can filter without a check.
 */
const valuesIn = ({ formDataJson }: QuoteAnswer): FieldValue[] =>
  parseJson<{ formElements?: FieldValue[] | null }>(formDataJson, {}).formElements ?? []

/**
 * A batch counts with its lowest round: 2, 0 and 1 give 0. The list must not be empty, or the
 * result is Infinity.
 */
const roundOf = (causes: Cause[]): number => Math.min(...causes.map(({ round }) => round))

/** Values that the server fills in by itself: computations and quotes, one request at a time, all written through `updateVal`. */
export const serverValues = defineComponent({
  mixins: [followUps],
  props: {
    runningData: { type: Object as PropType<Partial<FormDataRecord>>, default: () => ({}) },
  },
  // `tasks` is set by `startAnew` during `created` and must not be used before. `markRaw` keeps
  // Vue from wrapping the log and the queue in reactive proxies, so changes inside them trigger no
  // rendering.
  data: () => ({
    /** The stored state of the record on which the values stand. */
    record: {} as Partial<FormDataRecord>,
    tasks: undefined as unknown as FormTasks,
    giving: markRaw(new Giving()),
    hasLogin: false,
  }),
  created() {
    // Remembers that the form began with a login, so that a `vJWT` missing later can be told from
    // use without one.
    this.hasLogin = Boolean(this.vJWT)
    // What has failed with the connection or the login.
    onBeforeUnmount(onNetworkChange((connected) => connected && this.tasks.retry()))
    // Showing the page again retries only with a login, while a restored connection retries in
    // either case.
    onBeforeUnmount(this.$page.events.on('show', () => this.vJWT && this.tasks.retry()))
    this.startAnew()
  },
  beforeUnmount() {
    this.tasks.close()
  },
  methods: {
    /** What was asked, given or missed belongs to the record that stood there until now. */
    startAnew(): void {
      // The first call comes from `created`, when there is no queue to close yet.
      this.tasks?.close()
      // A new object is needed here, not a cleared one: pending requests notice the change of
      // record by comparing the object they started with.
      this.giving = markRaw(new Giving())
      this.tasks = markRaw(new FormTasks(this as unknown as MainForm))
    },
    /** The form's values; `onlyChanged` for the save of a stored record. */
    getFormData(onlyChanged = false, mode?: CollectMode, more?: Pick<CollectOptions, 'subformDefaultData'>): SavedFormRecord {
      const options = { onlyChanged, mode: mode ?? this.extParam.isEdit, ...more }
      // A new record sends `null` as its version, a stored one the version its values are based
      // on. If no field component supplies a sub-form's values, they are collected from its
      // `rowCache`, or from no rows at all.
      return collectForm(
        this.list as FormElementRecord[],
        options,
        this.isNew() ? null : this.record.version,
        (item) => this.fields.get(item.un)?.getFormData?.(options) ?? collectSubform(item, item.rowCache ?? [], [], options),
      )
    },
    /** The keys of fields that the user can't write, unless he chooses what they take over. */
    fixedKeys(): string[] {
      // `id` and `row_no` are left out whatever their rights are.
      const isFixed = ({ un, funcInfo }: AnyElement) => !funcInfo.canEdit && !funcInfo.canShowQuote && un !== 'id' && un !== 'row_no'
      // A sub-form is checked as an item and again by its columns, so a fixed one can be listed
      // beside them.
      const all = (this.list as FormElementRecord[]).flatMap((item): AnyElement[] => [item, ...(item.childWidget ?? [])])
      return all.filter(isFixed).map((item) => fieldKey(item as SubformColumn))
    },

    idle(): Promise<boolean> {
      return this.tasks.idle()
    },
    /** The rows of every sub-form as a request is about to send them. */
    sentRows(): Record<string, SentRow[]> {
      // Fields without `sentRows` drop out through the empty list. A sub-form can therefore lack
      // an entry, and readers need `?? []`.
      return Object.fromEntries([...this.fields].flatMap(([un, field]) => (field.sentRows ? [[un, field.sentRows()]] : [])))
    },
    /** The whole form, as an answer will speak of it. */
    ask({ since, round, sinceIn }: Cause & Pick<Question, 'sinceIn'>): Question {
      // Call this before sending: `convertQuoteData` later matches the answer against the rows
      // listed here, not against those present by then.
      return { ...this.question(), since, round, sinceIn, rows: this.sentRows() }
    },

    pageComputed(item: AnyElement, row = rowOf(item), rowsDeleted?: true): void {
      // Outside a sub-form `parentWidgetId` is undefined, which marks the task as one of the main
      // form.
      const { parentWidgetId: subformId } = item as Partial<SubformColumn>
      this.tasks.add({
        kind: 'sum',
        state: 'waits',
        field: fieldKey(item as SubformColumn),
        subformId,
        row,
        rowsDeleted,
        ...this.giving.cause,
      })
    },
    /** Works out anew all that the server computes. */
    computeAll(): void {
      const rows = this.sentRows()
      for (const item of this.list) {
        if (item.needComputed) this.pageComputed(item)
        const columns = (item.childWidget ?? []).filter(({ needComputed }) => needComputed)
        // One task for each row: a computed column in a table of three rows adds three, in an
        // empty table none.
        for (const column of columns) for (const { key } of rows[item.un] ?? []) this.pageComputed(column, key)
      }
    },
    async doComputed(tasks: Task[]): Promise<void> {
      const subforms = [...new Set(tasks.map(({ subformId }) => subformId).filter((un) => un !== undefined))]
      // Tasks for rows 2 and 3 of a table `t` and one for a plain field give `[{ unqiueName: 't',
      // rowNumber: [2, 3] }]`. The key is sent to the server with this spelling, so renaming it
      // changes the request.
      const rowNumber = subforms.map((unqiueName) => {
        const rows = tasks.filter(({ subformId }) => subformId === unqiueName)
        return { unqiueName, rowNumber: this.rowNumbers(rows) }
      })
      const subDataDel = tasks.some(({ rowsDeleted }) => rowsDeleted)
      const { giving } = this
      // The form data below already holds the input of all these tasks, so the newest `since`
      // counts: 3 and 8 give 8. `doQuote` takes the smallest instead.
      const question = this.ask({ since: Math.max(...tasks.map(({ since }) => since)), round: roundOf(tasks) })
      // Spreading 0 or false adds nothing: a batch of plain fields sends neither `rowNumber` nor
      // `subDataDel`, while one with numbered rows sends `subDataDel` even when it is false.
      const parameters = {
        acture: 'pageCalculate',
        proceed: false,
        formData: JSON.stringify(this.getFormData()),
        startUniqueName: [...new Set(tasks.map(({ field }) => field))].join(),
        ...(rowNumber.length && { rowNumber: JSON.stringify(rowNumber) }),
        ...((rowNumber.length || subDataDel) && { subDataDel }),
      }
      const path = [this.extParam.bizId, this.extParam.functionId]
      const answer = await this.$d.api.form
        .saveForm<{ formData?: { formElements?: FieldValue[] } }>(parameters, path, { ...unveiled, no500Tips: true })
        .catch((failure) => {
          const words = refusalOf(failure)
          // Skipped if the user has been told already or the login is gone. The failure doesn't
          // wait for `noteRefusal`.
          if (words && !failure.told && (this.vJWT || !this.hasLogin)) void (this.host as MainForm).newer.noteRefusal(words)
          // Rethrown because a normal return would make `request` report that nothing is left to
          // do.
          throw failure
        })
      if (giving !== this.giving) return
      this.takeAnswer(answer?.formData?.formElements ?? [], 'computed', { question })
    },

    /** The present numbers of the rows that these tasks are about. */
    rowNumbers(tasks: Pick<Task, 'subformId' | 'row'>[]): number[] {
      // A task outside a sub-form finds no table and gives undefined, which is filtered out along
      // with duplicates: 2, undefined and 2 become `[2]`. An empty result for sub-form tasks means
      // that none of their rows has a number now.
      const numbers = tasks.map(({ subformId = '', row }) => this.fields.get(subformId)?.getRowNoByRowNoId?.(row))
      return [...new Set(numbers)].filter((number) => number !== undefined)
    },

    /** Asks the server, writes what it answers, and hands back what is left to do. */
    async request(tasks: Task[], byTap: boolean): Promise<Task[]> {
      // Only the first task is looked at, so a batch must be of one kind. A search must come
      // alone, since further tasks would be ignored.
      const [first] = tasks
      if (first!.kind === 'search') return this.doSearch(first!)
      if (first!.kind === 'quote') return this.doQuote(tasks, byTap)
      await this.doComputed(tasks)
      return []
    },

    // The item must have a `quoteInfo` unless the caller passes `functionId`.
    quoteTask(item: AnyElement, row = rowOf(item), functionId = item.quoteInfo!.functionId!): Task {
      const { parentWidgetId: subformId } = item as Partial<SubformColumn>
      return { kind: 'quote', state: 'waits', functionId, field: fieldKey(item as SubformColumn), subformId, row, ...this.giving.cause }
    },
    addQuote(item: AnyElement, row?: string): void {
      // Nothing is queued while `isEndless` holds, so quotes that set each other off come to a
      // stop.
      if (!this.giving.isEndless) this.tasks.add(this.quoteTask(item, row))
    },
    addSearch(item: AnyElement): void {
      // `kind` must follow the spread to replace 'quote'. `text` keeps what the field holds now;
      // `doSearch` uses it to notice that the field has changed since.
      this.tasks.add({ ...this.quoteTask(item), kind: 'search', text: item.formElements.sv, wish: wishes.present })
    },
    /** The form in which the field of a task stands, as long as it holds its text; nothing when its row has been closed. */
    formOf({ subformId = '', row }: Task): Pick<FormHost, 'listMap' | 'updateVal'> | undefined {
      const table = this.fields.get(subformId)
      return row ? table?.rowForm?.(row) : this
    },
    async doSearch(task: Task): Promise<Task[]> {
      const { giving } = this
      // The key `t.name` gives `name`; a plain `name` has no second part, so the whole key is
      // used.
      const [, un = task.field] = task.field.split('.')
      // More than a check: if the row's form is gone, it also passes the column and row to
      // `followTyped`. It runs before the request and again after it.
      const isOpen = () => {
        const form = this.formOf(task)
        // Nobody is there any more to say what was meant.
        if (!form) this.fields.get(task.subformId!)?.followTyped?.(un, task.row!)
        return form?.listMap[un]?.formElements.sv === task.text
      }
      if (!isOpen()) return []
      const path = [this.extParam.bizId, task.functionId!]
      const query = { acture: 'fuzzyQuery', content: task.text }
      const answer = await this.$d.api.form.quote.commongQuoteGET<{ items?: string[] } | null>(query, path, unveiled)
      // The log is compared first, so that `isOpen` with its side effect doesn't run against
      // another record.
      if (giving !== this.giving || !isOpen()) return []
      const found = answer?.items ?? []
      // Several matches go back as an answered task that carries them in `found`. A single one is
      // written at once, and with none the typed text itself becomes the value.
      if (found.length > 1) return [{ ...task, state: 'answered', found }]
      this.takeText(task, found[0] ?? task.text!)
      return []
    },
    takeText(task: Task, text: string): void {
      const [, un = task.field] = task.field.split('.')
      // The form is looked up only when the write runs; if the row has been closed by then,
      // nothing is written.
      this.giving.goOnFrom(task, () => this.formOf(task)?.updateVal(un, text, text, 'fuzzyQuote'))
    },
    async doQuote(tasks: Task[], byTap: boolean): Promise<Task[]> {
      // Field, function and sub-form come from the first task, so the tasks of a batch may differ
      // only in their rows.
      const { functionId = '', field: fireUn, subformId } = tasks[0]!
      const table = subformId ? this.listMap[subformId] : undefined
      // Outside a sub-form appending is allowed; inside one, the right of that table decides.
      const canAppend = !table || Boolean(table.funcInfo.canAPPEND)
      // Without a numbered row there is nothing left to quote for, and no request is made.
      if (subformId && !this.rowNumbers(tasks).length) return []
      const { giving } = this
      // Keeps the time of each row beside the common one: rows `a` with 5 and `b` with 2 keep
      // these values, and the question as a whole gets 2.
      const sinceIn = new Map(tasks.map(({ row, since }) => [row, since]))
      // It tells nothing of other rows than its own: for them the first one counts.
      const question = this.ask({ since: Math.min(...sinceIn.values()), sinceIn, round: roundOf(tasks) })
      const parameters = {
        acture: 'autoQuote',
        bindv: fireUn,
        needresp: byTap,
        dataState: this.extParam.from === 'flow' ? 'temp' : 'formal',
        appendSubData: canAppend,
      }
      const answer = await this.askQuote(tasks, parameters, tasks.some(({ isRepeated }) => isRepeated) ? quiet : undefined)
      if (giving !== this.giving) return []
      // New rows are removed here even if the server sends some, so neither the dialog nor the
      // write sees them.
      if (!canAppend) delete answer.insertSubDatas
      const quote = { fireUn, functionId }
      // A message appears only if the user tapped; otherwise a quote without a match stays silent.
      // In both cases `unmatched` picks the tasks that still need attention.
      if (!answer.formDataJson) {
        if (byTap) toast('没有找到匹配的数据')
        return tasks.flatMap((task) => this.unmatched(task, quote))
      }
      const kept = await this.keptTables(answer, quote, question)
      this.convertQuoteData(answer, quote, question, kept)
      return []
    },
    /** Nothing belongs to the new value: the fields may still hold what belonged to the one before. */
    unmatched(task: Task, quote: FillingQuote): Task[] {
      // A column counts only in the task's own table, and only if it is quoted in the open row. A
      // whole table counts if it has more rows than those not brought by this quote: with 5 rows,
      // 3 of them its own, 2 are left over.
      const isLeft = (key: string) => {
        const [un = '', child] = key.split('.')
        const field = this.fields.get(un)
        if (child) return Boolean(task.subformId === un && field?.openForm?.()?.isQuoted(child))
        return field?.ownRows ? field.sentRows!().length > field.ownRows(quote) : this.isQuoted(un)
      }
      const left = this.tasks.outdated(task).filter(isLeft)
      // An empty list finishes the task; otherwise it goes back with the keys of the fields
      // concerned.
      return left.length ? [{ ...task, state: 'answered', left }] : []
    },
    async askQuote(tasks: Task[], parameters: object, options?: ApiCallOptions): Promise<QuoteAnswer> {
      const { functionId, subformId } = tasks[0]!
      // Sends each row number less one: rows 1 and 3 become 0 and 2, whereas `doComputed` sends
      // them unchanged. Outside a sub-form the parameter is omitted.
      const chooseDataNos = subformId && { chooseDataNos: this.rowNumbers(tasks).map((number) => number - 1) }
      const formDataJson = JSON.stringify(this.getFormData(false, 'quote'))
      // `options` are spread last, so a caller can override `noNeedShowLoading`.
      const answer = await this.$d.api.form.quote.commonQuote<QuoteAnswer | null>(
        { ...parameters, formDataJson, ...(chooseDataNos || {}) },
        [this.extParam.bizId, functionId!],
        { noNeedShowLoading: true, ...options },
      )
      // No answer at all becomes an empty one, which `doQuote` handles as no match.
      return answer ?? {}
    },
    /** A quote puts its rows in place of a table's: those that it has not brought itself go only when the user says so. */
    async keptTables(answer: QuoteAnswer, quote: FillingQuote, question: Question): Promise<string[]> {
      // Asks about a table only if this form has it, `giving` reports nothing for it since the
      // question, and it holds rows of its own. Plain fields have no `ownRows`, so they count 0
      // and drop out.
      const tables = valuesIn(answer)
        .filter(({ un }) => un in this.listMap && !this.giving.isSince(un, question.since))
        .map(({ un }) => ({ un, count: this.fields.get(un)?.ownRows?.(quote) ?? 0 }))
        .filter(({ count }) => count)
      if (!tables.length) return []
      this.tasks.veil(false)
      // One dialog covers all the tables: it speaks of replacing as soon as one of them gets new
      // rows, and of clearing if none does.
      const isReplaced = tables.some(({ un }) => answer.insertSubDatas?.[un]?.length)
      const rows = tables.map(({ un, count }) => `「${this.titleOf(un)}」中已填写的 ${count} 行`).join('、')
      const [outcome, confirmText] = isReplaced ? ['将被替换', '替换'] : ['将被清空', '清空']
      // Confirming returns an empty list, so nothing is held back; declining keeps all the listed
      // tables together.
      return (await dialog({ content: `${rows}${outcome}。`, confirmText, cancelText: '保留' })) ? [] : tables.map(({ un }) => un)
    },
    convertQuoteData(answer: QuoteAnswer, quote: FillingQuote, question: Question, kept: string[] = []): void {
      const { updateSubDatas, insertSubDatas } = answer
      const values = valuesIn(answer).filter(({ un }) => !kept.includes(un))
      // For `t.price` this is `t`, whose sent rows are compared below. A plain field normally has
      // no rows under its key and gets an empty list.
      const [table = ''] = quote.fireUn.split('.')
      const sent = question.rows?.[table] ?? []
      // Checked before anything is written, so a misplaced answer leaves the values as they are.
      // The throw makes the request fail instead of finishing its tasks.
      if (quotedRows(rowsOf({ formElements: values }, table), answer, table, sent).isMisplaced) {
        const msg = '数据已被其他人修改，引用的内容没有填入，保存时将更新单据'
        toast(msg)
        throw new Outdated({ code: 500, msg }, true)
      }
      this.takeAnswer(values, 'quote', { question, quote: { ...quote, updateSubDatas, insertSubDatas } })
    },
    titleOf(key: string): string {
      // `t.price` gives the title of the column, `t` that of the table, and an unknown key an
      // empty string.
      const [un = '', child] = key.split('.')
      const item = this.listMap[un] as FormElementRecord | undefined
      return (child ? item?.childWidgetMap?.[child] : item)?.title ?? ''
    },
    /** Before a save: waits for what has no answer yet, and asks the user about what then has none either. */
    async settle(): Promise<boolean> {
      const open = await this.tasks.settle()
      // The server refuses this save, which brings the login page; after it the same save asks again.
      if (this.hasLogin && !this.vJWT) return true
      // What others have changed may be the reason.
      if (open.length && (await (this.host as MainForm).newer.catchUp().catch(() => false))) return false
      // Missing sums stop the save without a choice; only for quotes and searches can the user
      // decide to go on.
      const sums = open.filter(({ kind }) => kind === 'sum')
      if (sums.length) {
        const names = [...new Set(sums.map(({ field }) => `「${this.titleOf(field)}」`))].join('、')
        toast(`由${names}计算的数据没有更新，请稍后重试`)
        return false
      }
      if (!open.length) return true
      const numberOf = (task: Task) => this.rowNumbers([task])[0]
      if (!(await dialog(this.tasks.questionAbout(open, numberOf)))) return false
      // The tasks are dropped first, so that the next round doesn't ask about them again.
      this.tasks.drop(open)
      for (const task of open) this.empty(this.tasks.outdated(task), task.row)
      // Emptying writes with `fireComputed`, which can queue new tasks, so waiting starts over
      // until nothing is open or the save is stopped.
      return this.settle()
    },
    empty(keys: string[], row?: string): void {
      for (const key of keys) {
        const [un = '', child] = key.split('.')
        // In a sub-form the table empties the given row and column itself; if its field isn't
        // there, the key is passed over. Other fields get null for both values.
        if (this.listMap[un]?.elementName === 'subform') this.fields.get(un)?.empty?.(row, child)
        else this.updateVal(un, null, null, 'fireComputed')
      }
    },
  },
})
