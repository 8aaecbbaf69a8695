import { defineComponent, markRaw, onBeforeUnmount, type PropType } from 'vue'
import { followUps } from '@/components/kolt-form/followUps'
import { parseJson } from '@/components/kolt-form/formUtils'
import { Giving, rowOf, spotOf } from '@/components/kolt-form/giving'
import type { AnyElement, FillingQuote, FormBefore, MainForm, Question, SentRow, StandingForm } from '@/components/kolt-form/host'
import { filledFields, MissedQuotes, questionAbout } from '@/components/kolt-form/missed'
import { holdsFiles } from '@/components/kolt-form/media'
import { FormQueue, type AutoQuoteTask, type ComputeTask } from '@/components/kolt-form/queue'
import { collectForm, collectSubform, type CollectMode, type CollectOptions } from '@/components/kolt-form/collected-values'
import { cardsKey, hasCards, noteQuoted, sourcesBesideCards, wasQuoted } from '@/components/kolt-form/quotes'
import { fieldKey } from '@/components/kolt-form/rights'
import type { FieldValue, FormDataRecord, FormElementRecord, SavedFormRecord, SubformColumn } from '@/components/kolt-form/types'
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import { chooseQuotes, type QuotePageParams } from '@/pages/enterprise/form-quote/open'
import { dialog, hideLoading, showLoading, toast } from '@/shell/notices'
import { onNetworkChange } from '@/shell/network'
import { wishes } from '@/shell/wishes'
import { begin } from '@/utils/begin'
import { explain } from '@/utils/telling'

/** The answer of a quote. */
interface QuoteAnswer extends Pick<FillingQuote, 'updateSubDatas' | 'insertSubDatas'> {
  formDataJson?: string
}

const valuesIn = ({ formDataJson }: QuoteAnswer): FieldValue[] =>
  parseJson<{ formElements?: FieldValue[] | null }>(formDataJson, {}).formElements ?? []

const rowKeyOf = (item: AnyElement): string[] => [rowOf(item) ?? []].flat()

/** When a quote was set off; it tells nothing of other rows than its own, for which the first one counts. */
const sinceOf =
  ({ since = {} }: AutoQuoteTask): Question['since'] =>
  (row = '') =>
    since[row] ?? Math.min(...Object.values(since))

/** Values that the server fills in: computations and quotes, one request at a time, all written through `updateVal`. */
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
    /** Counts how often the form went back to an earlier state: answers for the one that it has left come too late. */
    reverts: 0,
    hasLogin: false,
  }),
  created() {
    this.hasLogin = Boolean(this.vJWT)
    // Sums that have failed with the connection or the login.
    onBeforeUnmount(onNetworkChange((connected) => connected && this.queue.retry()))
    onBeforeUnmount(this.$page.events.on('show', () => this.vJWT && this.queue.retry()))
    this.queue = markRaw(
      new FormQueue({
        compute: (tasks) => this.doComputed(tasks),
        autoQuote: (task, byTap) => this.doQuote(task, byTap),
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
  },
  beforeUnmount() {
    this.queue.close()
  },
  methods: {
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
    stateOf(items: AnyElement[]): StandingForm {
      const quoted = items.filter(({ formElements }) => wasQuoted(formElements)).map(({ un }) => un)
      const tables = [...this.fields].flatMap(([un, field]): [string, unknown][] => (field.standing ? [[un, field.standing()]] : []))
      const values = items.map(({ formElements }) => formElements)
      return { values, quoted, tables, missed: this.missed.list, given: this.giving.standing() }
    },
    async snapshot(): Promise<FormBefore | undefined> {
      const isNewest = begin(this, 'snapshot')
      await this.similar.ended()
      if (this.queue.isBusy && this.hasMapInGetLocation()) this.$page.frame?.toast('地图正在定位中，请稍等。')
      if (!this.similar.hasChosen() || !(await this.idle()) || !isNewest()) return
      const items = this.list.filter(({ elementName }) => elementName !== 'subform')
      const changed = items.filter((item) => item.changed).map(({ un }) => un)
      return { ...this.stateOf(items), changed, openTasks: this.queue.open }
    },
    restore({ values, quoted, tables, missed, changed, given, openTasks }: FormBefore): void {
      const before = Math.max(0, ...given!.map(([, moment]) => moment))
      const since = this.list.filter(({ un }) => this.giving.isOwnSince(un, before)).map(({ formElements }) => formElements)
      this.reverts++
      this.giving.bringBack(given!)
      for (const value of values) {
        const item = this.listMap[value.un]
        if (!item) continue
        Object.assign(item, { formElements: value, changed: changed.includes(item.un) })
        this.formData[item.un] = value.rv
        if (quoted!.includes(item.un)) noteQuoted(value)
        this.hasValChange(item)
      }
      for (const [un, standing] of tables) this.fields.get(un)?.bringBack?.(standing)
      this.missed.list = missed!
      this.queue.takeOver(openTasks!)
      for (const value of since) {
        this.input(value, value.un)
        this.fieldLeft(this.listMap[value.un]!)
      }
    },
    /** What has been filled in, as plain data that outlives the form. */
    standing(): StandingForm {
      if (this.isShow()) return { values: [], tables: [] }
      const changed = this.list.filter((item) => item.changed)
      return { ...this.stateOf(changed), unfollowed: this.unfollowed(), openTasks: this.queue.open }
    },
    /** Only what had no answer then is asked for again: what was typed over an answer stays. */
    bringBack({ values, tables, quoted = [], missed = [], unfollowed = [], openTasks, given = [] }: StandingForm): void {
      for (const value of values) {
        const item = this.listMap[value.un]
        if (!item) continue
        this.input(value, item.un)
        if (quoted.includes(item.un)) noteQuoted(value)
        this.hasValChange(item)
      }
      this.giving.bringBack(given)
      this.queue.takeOver(openTasks ?? { quotes: [], computations: [] })
      for (const task of missed) if (!unfollowed.includes(task.triggerUn)) this.queue.addQuote(task)
      for (const [un, standing] of tables) this.fields.get(un)?.bringBack?.(standing)
      for (const item of unfollowed.map((un) => this.listMap[un]).filter((it) => it !== undefined)) {
        // Differs from whatever stands there.
        this.seen.set(item.un, NaN)
        this.fieldLeft(item)
      }
    },
    /** The rows of every sub-form as a request is about to send them. */
    sentRows(): Record<string, SentRow[]> {
      return Object.fromEntries([...this.fields].flatMap(([un, field]) => (field.sentRows ? [[un, field.sentRows()]] : [])))
    },
    /** The whole form, as an answer will speak of it. */
    ask(since: Question['since']): Question {
      return { ...this.question(), rows: this.sentRows(), since }
    },

    pageComputed(item: AnyElement, rowNoId?: string, rowsDeleted = false, since?: number): void {
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      const rows = rowNoId ? [rowNoId] : rowKeyOf(item)
      this.queue.addComputed({ un: fieldKey(item as SubformColumn), subformId, rows, rowsDeleted, since: since ?? this.giving.now })
    },
    async doComputed(tasks: ComputeTask[]): Promise<void> {
      const subforms = [...new Set(tasks.map(({ subformId }) => subformId).filter((un) => un !== undefined))]
      const rowNumber = subforms.map((unqiueName) => {
        const rows = tasks.filter(({ subformId }) => subformId === unqiueName).flatMap((task) => task.rows)
        return { unqiueName, rowNumber: this.rowNumbers(unqiueName, rows) }
      })
      const subDataDel = tasks.some(({ rowsDeleted }) => rowsDeleted)
      const { reverts } = this
      const question = this.ask(() => Math.max(...tasks.map(({ since = 0 }) => since)))
      const answer = await this.$d.api.form.saveForm<{ formData?: { formElements?: FieldValue[] } }>(
        {
          acture: 'pageCalculate',
          proceed: false,
          formData: JSON.stringify(this.getFormData()),
          startUniqueName: [...new Set(tasks.map(({ un }) => un))].join(),
          ...(rowNumber.length && { rowNumber: JSON.stringify(rowNumber) }),
          ...((rowNumber.length || subDataDel) && { subDataDel }),
        },
        [this.extParam.bizId, this.extParam.functionId],
        { noNeedShowLoading: true },
      )
      if (reverts !== this.reverts) return
      this.takeAnswer(answer?.formData?.formElements ?? [], 'computed', { question })
    },
    rowNumbers(subformUn: string, rows: string[]): number[] {
      const table = this.fields.get(subformUn)
      return [...new Set(rows)].map((row) => table?.getRowNoByRowNoId?.(row)).filter((number) => number !== undefined)
    },

    quoteTask(item: AnyElement, rows = rowKeyOf(item), moment?: number): AutoQuoteTask {
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      const since = Object.fromEntries((subformId ? rows : ['']).map((row) => [row, moment ?? this.giving.now]))
      return { functionId: item.quoteInfo!.functionId!, triggerUn: fieldKey(item as SubformColumn), subformId, rows, since }
    },
    /** Its fields may still hold what belonged to the value before, unless somebody has filled them in since. */
    isOld(task: AutoQuoteTask): (key: string, row?: string) => boolean {
      return (key, row) => {
        const [un = '', child] = key.split('.')
        return !this.giving.isSince(child ? spotOf(child, row) : un, sinceOf(task)(row))
      }
    },
    quoteMissed(item: AnyElement, since: number): void {
      const task = this.quoteTask(item, undefined, since)
      this.missed.add(task, item.title, this.isOld(task))
    },
    addQuote(item: AnyElement, rowNoId?: string, since?: number): void {
      const task = this.quoteTask(item, rowNoId ? [rowNoId] : undefined, since)
      this.missed.drop(task)
      this.queue.addQuote(task)
    },
    async doQuote(task: AutoQuoteTask, byTap: boolean): Promise<void> {
      const table = task.subformId ? this.listMap[task.subformId] : undefined
      const canAppend = !table || Boolean(table.funcInfo.canAPPEND)
      if (task.subformId && !this.rowNumbers(task.subformId, task.rows).length) return
      const { reverts } = this
      const question = this.ask(sinceOf(task))
      const parameters = {
        acture: 'autoQuote',
        bindv: task.triggerUn,
        needresp: byTap,
        dataState: this.extParam.from === 'flow' ? 'temp' : 'formal',
        appendSubData: canAppend,
      }
      const answer = await this.askQuote(task.functionId, task.subformId, task.rows, parameters, task.isQuiet ? quiet : undefined)
      if (reverts !== this.reverts) return
      if (!canAppend) delete answer.insertSubDatas
      const quote = { fireUn: task.triggerUn, functionId: task.functionId }
      if (!answer.formDataJson) {
        if (byTap) toast('没有找到匹配的数据')
        return this.noteUnmatched(task, quote)
      }
      const kept = await this.keptTables(answer, quote, question)
      this.convertQuoteData(answer, quote, question, kept)
    },
    /** Nothing belongs to the new value: the fields may still hold what belonged to the one before. */
    noteUnmatched(task: AutoQuoteTask, quote: FillingQuote): void {
      const isOld = this.isOld(task)
      const isLeft = (key: string, row?: string) => {
        if (!isOld(key, row)) return false
        const [un = '', child] = key.split('.')
        const field = this.fields.get(un)
        if (child) return Boolean(task.subformId === un && field?.openForm?.()?.isQuoted(child))
        return field?.ownRows ? field.sentRows!().length > field.ownRows(quote) : this.isQuoted(un)
      }
      const others = filledFields(task.functionId).filter((key) => key !== task.triggerUn)
      const rows: (string | undefined)[] = task.subformId ? task.rows : [undefined]
      if (others.some((key) => rows.some((row) => isLeft(key, row)))) this.missed.add(task, this.titleOf(task.triggerUn), isLeft)
    },
    async askQuote(
      functionId: string,
      subformId: string | undefined,
      rows: string[],
      parameters: object,
      options?: ApiCallOptions,
    ): Promise<QuoteAnswer> {
      const chooseDataNos = subformId && { chooseDataNos: this.rowNumbers(subformId, rows).map((number) => number - 1) }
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
        .filter(({ un }) => un in this.listMap && !this.giving.isSince(un, question.since()))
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
      this.takeAnswer(values, 'quote', { question, quote: { ...quote, updateSubDatas, insertSubDatas } })
    },
    titleOf(key: string): string {
      const [un = '', child] = key.split('.')
      const item = this.listMap[un] as FormElementRecord | undefined
      return (child ? item?.childWidgetMap?.[child] : item)?.title ?? ''
    },
    /** Before a save: asks once more for what has no answer yet, and the user about what then has none either. */
    async settle(): Promise<boolean> {
      const isThere = ({ subformId, rows }: AutoQuoteTask) => !subformId || this.rowNumbers(subformId, rows).length > 0
      const missed = this.missed.list.filter(isThere)
      this.missed.list = missed.filter(({ triggerUn }) => this.similar.hasNoAnswer(triggerUn))
      for (const task of missed) if (!this.missed.list.includes(task)) this.queue.addQuote({ ...task, isQuiet: true })
      const uncomputed = await this.queue.settle()
      // The server refuses this save, which brings the login page; after it the same save asks again.
      if (this.hasLogin && !this.vJWT) return true
      if (uncomputed.length) {
        if (await (this.host as MainForm).catchUp()) return false
        const names = [...new Set(uncomputed.map(({ un }) => `「${this.titleOf(un)}」`))].join('、')
        this.$page.frame?.toast(`由${names}计算的数据没有更新，请稍后重试`)
        return false
      }
      const { list } = this.missed
      if (!list.length) return true
      const numberOf = (subform: string, row: string) => this.rowNumbers(subform, [row])[0]
      if (!(await dialog(questionAbout(list, this.titleOf, numberOf)))) return false
      this.missed.list = []
      for (const { fields, rows } of list) this.empty(fields, rows[0])
      return this.settle()
    },
    empty(keys: string[], row?: string): void {
      for (const key of keys) {
        const [un = '', child] = key.split('.')
        if (this.listMap[un]?.elementName === 'subform') this.fields.get(un)?.empty?.(row, child)
        else this.updateVal(un, null, null, 'fireComputed')
      }
    },

    /** The quote button of a field. */
    async quote(item: AnyElement): Promise<void> {
      const info = item.quoteInfo!
      const cards = this.fields.get(cardsKey(item))
      if (cards) return cards.refreshData?.()
      if (info.styleType !== 1 && this.hasMapInGetLocation()) return this.$page.frame?.toast('地图还在定位，请稍候再试')
      if (info.type === 'Auto') {
        const task = this.quoteTask(item)
        this.missed.drop(task)
        return this.queue.quoteNow(task)
      }
      const target = await this.quoteTarget(item)
      if (!target) return
      const quoteInfo = info.quoteArr?.map(({ functionId, title }) => ({ logicId: functionId, title })) ?? []
      const { systemid: systemId } = this.$page.access
      const isInRow = 'parentWidgetId' in item
      const isSingle = !isInRow && !holdsFiles(item)
      const convert = isInRow && !holdsFiles(item) ? this.rowByRow(item) : this.takeChosen.bind(this, item)
      await chooseQuotes({ ...target, systemId, quoteInfo, isSingle, convert }, toast)
    },
    /** Fills the row of a field from the first source that has something for it, and from each further one a row below all that came before. */
    rowByRow(item: SubformColumn): QuotePageParams['convert'] {
      const table = this.fields.get(item.parentWidgetId)!
      const [own = ''] = rowKeyOf(item)
      const below = table.rowBelow!(own)
      let isFilled = false
      return async (functionId, chosen) => {
        const rowNoId = isFilled ? table.addAbove!(below) : own
        if (!rowNoId) return '没有增加新行'
        const refusal = await this.takeChosen(Object.assign({ ...item }, { rowNoId }), functionId, chosen)
        if (refusal && isFilled) table.deleteRows!([rowNoId])
        isFilled ||= !refusal
        return refusal
      }
    },
    idle(): Promise<boolean> {
      return this.queue.idle()
    },
    /** The form as records are chosen for it, once nothing is on its way that may change it; nothing when the row has gone. */
    async quoteTarget(item: AnyElement): Promise<QuoteTarget | undefined> {
      while (this.hasMapInGetLocation()) await new Promise<void>((done) => this.$page.after(200, done)).finally(wishes.question())
      if (!(await this.idle())) return
      const { parentWidgetId } = item as Partial<SubformColumn>
      const [number] = parentWidgetId ? this.rowNumbers(parentWidgetId, rowKeyOf(item)) : []
      if (parentWidgetId && !number) return
      const { lat, lng } = (item.elementName === 'map_pickup' && hasCards(item, this.host) && item.formElements.sv) || {}
      const formDataJson = JSON.stringify(this.getFormData(false, 'quote'))
      return { bizId: this.extParam.bizId, formDataJson, chooseDataNos: number && number - 1, lat, lng }
    },
    /** Takes over what the user has chosen for a field, unless he has chosen something else by then; answers why the server refused. */
    async takeChosen(item: AnyElement, functionId: string, chosen: QuoteEntry[], isWanted = () => true): Promise<string> {
      const parameters = {
        acture: 'convert',
        bizId: this.extParam.bizId,
        functionId,
        chooseDataJson: JSON.stringify(chosen),
        dataState: this.extParam.from === 'flow' ? 'temp' : 'formal',
      }
      let refusal = ''
      const since = this.giving.now
      await this.queue.runAlone(async () => {
        try {
          const request = chosen.length ? parameters : { acture: 'clearQuoteData' }
          const isTaken = await this.quoteByHand(item, functionId, request, since, quiet, isWanted)
          if (!isTaken) refusal = '已保留原来的明细'
        } catch (failure) {
          refusal = explain(failure)
        }
      })
      return refusal
    },
    async clearManualQuote(item: AnyElement, sources = item.quoteInfo?.quoteArr): Promise<void> {
      const since = this.giving.now
      for (const { functionId } of sources ?? []) {
        await this.queue.runAlone(async () => void (await this.quoteByHand(item, functionId, { acture: 'clearQuoteData' }, since)))
      }
    },
    /** A field in a row that has gone by now is left alone; `false`: the user would rather keep the rows that the form has. */
    async quoteByHand(
      item: AnyElement,
      functionId: string,
      parameters: { acture: string },
      since: number,
      options?: ApiCallOptions,
      isWanted = () => true,
    ): Promise<boolean> {
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      const rows = rowKeyOf(item)
      if (!isWanted() || (subformId && !this.rowNumbers(subformId, rows).length)) return true
      const { reverts } = this
      const question = this.ask(() => since)
      const answer = await this.askQuote(functionId, subformId, rows, parameters, options)
      // A choice from cards is all that the field holds.
      const addsFiles = holdsFiles(item) && !hasCards(item, this.host) && parameters.acture === 'convert'
      const quote = { fireUn: fieldKey(item as SubformColumn), functionId, byHand: { row: rows[0], addsFiles } }
      const isCurrent = () => isWanted() && reverts === this.reverts
      if (isCurrent() && (await this.keptTables(answer, quote, question)).length) return false
      if (isCurrent()) this.convertQuoteData(answer, quote, question)
      return true
    },
    doTriOtherWigQ(names: string[]): void {
      for (const item of names.map((un) => this.listMap[un]).filter((it) => it !== undefined)) {
        const cards = this.fields.get(cardsKey(item))
        cards?.clearQuoteData?.()
        void this.clearManualQuote(item, sourcesBesideCards(item))
        void cards?.refreshData?.()
      }
    },
  },
})
