import { defineComponent, markRaw, onBeforeUnmount, type PropType } from 'vue'
import { followUps } from '@/components/kolt-form/followUps'
import { parseJson, sameFieldValue } from '@/components/kolt-form/formUtils'
import type { AnyElement, FormBefore, MainForm, SentRow, StandingForm, WriteExtra } from '@/components/kolt-form/host'
import { filledFields, MissedQuotes, questionAbout } from '@/components/kolt-form/missed'
import { holdsFiles } from '@/components/kolt-form/media'
import { FormQueue, type AutoQuoteTask, type ComputeTask } from '@/components/kolt-form/queue'
import { collectForm, collectSubform, defaultRow, type CollectMode, type CollectOptions } from '@/components/kolt-form/collected-values'
import { cardsKey, hasCards, noteQuoted, sourcesBesideCards, wasQuoted } from '@/components/kolt-form/quotes'
import { fieldKey } from '@/components/kolt-form/rights'
import type { FieldValue, FormDataRecord, FormElementRecord, SavedFormRecord, SubformColumn } from '@/components/kolt-form/types'
import { quiet, type ApiCallOptions } from '@/http/endpoints'
import type { QuoteEntry } from '@/components/quote/entries'
import type { QuoteTarget } from '@/components/quote/quote-data'
import { chooseQuotes, type QuotePageParams } from '@/pages/enterprise/form-quote/open'
import { dialog, hideLoading, showLoading, toast } from '@/shell/notices'
import { onNetworkChange } from '@/shell/network'
import { begin } from '@/utils/begin'
import { explain } from '@/utils/telling'

/** The answer of a quote. */
interface QuoteAnswer {
  formDataJson?: string
  updateSubDatas?: Record<string, number[]>
  insertSubDatas?: Record<string, number[]>
}

const valuesIn = ({ formDataJson }: QuoteAnswer): FieldValue[] =>
  parseJson<{ formElements?: FieldValue[] | null }>(formDataJson, {}).formElements ?? []

const rowKeyOf = (item: AnyElement): string[] => {
  const rowNoId = (item as { rowNoId?: string }).rowNoId
  return rowNoId ? [rowNoId] : []
}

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
        quoteMissed: (task) => this.missed.add(task, this.titleOf(task.triggerUn)),
        uncomputed: (tasks) => (this.missed.uncomputed = tasks.map((task) => ({ ...task, title: this.titleOf(task.un) }))),
        isHeld: () => this.hasMapInGetLocation(),
        busy: (busy) => (busy ? showLoading('努力加载中~') : hideLoading()),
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
    /** What a new row of a sub-form starts with. */
    getOneDefaultRow(un: string): FieldValue[] {
      return defaultRow(this.listMap[un] as FormElementRecord)
    },
    /** The keys of fields that the user can't write, unless he chooses what they take over. */
    fixedKeys(): string[] {
      const isFixed = ({ un, funcInfo }: AnyElement) => !funcInfo.canEdit && !funcInfo.canShowQuote && un !== 'id' && un !== 'row_no'
      const all = (this.list as FormElementRecord[]).flatMap((item): AnyElement[] => [item, ...(item.childWidget ?? [])])
      return all.filter(isFixed).map((item) => fieldKey(item as SubformColumn))
    },
    hasQuoteComputedExe(): boolean {
      return this.queue.isBusy
    },

    stateOf(items: AnyElement[]): StandingForm {
      const quoted = items.filter(({ formElements }) => wasQuoted(formElements)).map(({ un }) => un)
      const tables = [...this.fields].flatMap(([un, field]): [string, unknown][] => (field.standing ? [[un, field.standing()]] : []))
      return { values: items.map(({ formElements }) => formElements), quoted, tables, missed: this.missed.list }
    },
    async snapshot(): Promise<FormBefore | undefined> {
      const isNewest = begin(this, 'snapshot')
      await this.searches
      if (this.queue.isBusy && this.hasMapInGetLocation()) this.$page.frame?.toast('地图正在定位中，请稍等。')
      if (this.candidates.list.length || !(await this.idle()) || !isNewest()) return
      const items = this.list.filter(({ elementName }) => elementName !== 'subform')
      const changed = items.filter((item) => item.changed).map(({ un }) => un)
      return { ...this.stateOf(items), changed, entered: [...this.entered], openTasks: this.queue.open }
    },
    restore({ values, quoted, tables, missed, changed, entered, openTasks }: FormBefore): void {
      const before = new Map(entered)
      const since = [...this.entered].filter(([un, value]) => before.get(un) !== value)
      this.reverts++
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
      for (const [un, value] of since) {
        this.input(value, un)
        this.fieldLeft(this.listMap[un]!)
      }
    },
    /** What has been filled in, as plain data that outlives the form. */
    standing(): StandingForm {
      if (this.isShow()) return { values: [], tables: [] }
      const changed = this.list.filter((item) => item.changed)
      return { ...this.stateOf(changed), unfollowed: this.unfollowed(), openTasks: this.queue.open }
    },
    /** Only what had no answer then is asked for again: what was typed over an answer stays. */
    bringBack({ values, tables, quoted = [], missed = [], unfollowed = [], openTasks }: StandingForm): void {
      for (const value of values) {
        const item = this.listMap[value.un]
        if (!item) continue
        this.input(value, item.un)
        if (quoted.includes(item.un)) noteQuoted(value)
        this.hasValChange(item)
      }
      this.entered.clear()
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
    asSent(): Required<Pick<WriteExtra, 'sentRows' | 'sentValues'>> {
      return { sentRows: this.sentRows(), sentValues: this.list.map(({ formElements }) => formElements) }
    },
    /** An answer may have the whole form: what comes back as it was sent, and has changed since, is left out. */
    newsIn(answer: FieldValue[], { sentValues = [] }: WriteExtra): FieldValue[] {
      const changed = new Map(
        sentValues.filter((value) => value !== this.listMap[value.un]?.formElements).map((value) => [value.un, value]),
      )
      return answer.filter((value) => !changed.has(value.un) || !sameFieldValue(value, changed.get(value.un)!))
    },

    pageComputed(item: AnyElement, rowNoId?: string, rowsDeleted = false): void {
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      this.queue.addComputed({ un: fieldKey(item as SubformColumn), subformId, rows: rowNoId ? [rowNoId] : rowKeyOf(item), rowsDeleted })
    },
    async doComputed(tasks: ComputeTask[]): Promise<void> {
      const subforms = [...new Set(tasks.map(({ subformId }) => subformId).filter((un) => un !== undefined))]
      const rowNumber = subforms.map((unqiueName) => {
        const rows = tasks.filter(({ subformId }) => subformId === unqiueName).flatMap((task) => task.rows)
        return { unqiueName, rowNumber: this.rowNumbers(unqiueName, rows) }
      })
      const subDataDel = tasks.some(({ rowsDeleted }) => rowsDeleted)
      const { reverts } = this
      const sent = this.asSent()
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
      this.takeAnswer(this.newsIn(answer?.formData?.formElements ?? [], sent), 'computed', sent)
    },
    rowNumbers(subformUn: string, rows: string[]): number[] {
      const table = this.fields.get(subformUn)
      return [...new Set(rows)].map((row) => table?.getRowNoByRowNoId?.(row)).filter((number) => number !== undefined)
    },

    quoteTask(item: AnyElement, rows = rowKeyOf(item)): AutoQuoteTask {
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      return { functionId: item.quoteInfo!.functionId!, triggerUn: fieldKey(item as SubformColumn), subformId, rows }
    },
    quoteMissed(item: AnyElement): void {
      this.missed.add(this.quoteTask(item), item.title)
    },
    addQuote(item: AnyElement, rowNoId?: string, keeps?: string[]): void {
      const task = { ...this.quoteTask(item, rowNoId ? [rowNoId] : undefined), keeps }
      this.missed.drop(task)
      this.queue.addQuote(task)
    },
    async doQuote(task: AutoQuoteTask, byTap: boolean): Promise<void> {
      const table = task.subformId ? this.listMap[task.subformId] : undefined
      const canAppend = !table || Boolean(table.funcInfo.canAPPEND)
      if (task.subformId && !this.rowNumbers(task.subformId, task.rows).length) return
      const { reverts } = this
      const sent = this.asSent()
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
      const extra = { fireUn: task.triggerUn, functionId: task.functionId, ...sent, keeps: task.keeps }
      if (!answer.formDataJson) {
        if (byTap) toast('没有找到匹配的数据')
        return this.noteUnmatched(task, extra)
      }
      const kept = await this.keptTables(answer, extra)
      this.convertQuoteData(answer, { ...extra, keeps: [...(task.keeps ?? []), ...kept] })
    },
    /** Nothing belongs to the new value: the fields may still hold what belonged to the one before. */
    noteUnmatched(task: AutoQuoteTask, extra: WriteExtra): void {
      const isLeft = (key: string) => {
        const [un = '', child] = key.split('.')
        const field = this.fields.get(un)
        if (child) return task.subformId === un && field?.openForm?.()?.isQuoted(child)
        return field?.ownRows ? field.sentRows!().length > field.ownRows(extra) : this.isQuoted(un)
      }
      const others = filledFields(task.functionId).filter((key) => key !== task.triggerUn)
      const keeps = [...(task.keeps ?? []), ...others.filter((key) => !isLeft(key))]
      if (others.some((key) => !keeps.includes(key))) this.missed.add({ ...task, keeps }, this.titleOf(task.triggerUn))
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
    async keptTables(answer: QuoteAnswer, extra: WriteExtra): Promise<string[]> {
      const tables = valuesIn(answer)
        .filter(({ un }) => !extra.keeps?.includes(un))
        .map(({ un }) => ({ un, count: this.fields.get(un)?.ownRows?.(extra) ?? 0 }))
        .filter(({ count }) => count)
      if (!tables.length) return []
      hideLoading()
      const isReplaced = tables.some(({ un }) => answer.insertSubDatas?.[un]?.length)
      const rows = tables.map(({ un, count }) => `「${this.titleOf(un)}」中已填写的 ${count} 行`).join('、')
      const [outcome, confirmText] = isReplaced ? ['将被替换', '替换'] : ['将被清空', '清空']
      return (await dialog({ content: `${rows}${outcome}。`, confirmText, cancelText: '保留' })) ? [] : tables.map(({ un }) => un)
    },
    convertQuoteData(answer: QuoteAnswer, extra: WriteExtra): void {
      const { updateSubDatas, insertSubDatas } = answer
      const values = this.newsIn(valuesIn(answer), extra).filter(({ un }) => !extra.keeps?.includes(un))
      this.takeAnswer(values, 'quote', { ...extra, updateSubDatas, insertSubDatas })
    },
    titleOf(key: string): string {
      const [un = '', child] = key.split('.')
      const item = this.listMap[un] as FormElementRecord | undefined
      return (child ? item?.childWidgetMap?.[child] : item)?.title ?? ''
    },
    /** Before a save: asks once more for what has no answer yet, and the user about what then has none either. */
    async settle(): Promise<boolean> {
      const isThere = ({ subformId, rows }: AutoQuoteTask) => !subformId || this.rowNumbers(subformId, rows).length > 0
      const unsearched = [...this.unsearched].map(({ un }) => un)
      const missed = this.missed.list.filter(isThere)
      this.missed.list = missed.filter(({ triggerUn }) => unsearched.includes(triggerUn))
      for (const task of missed) if (!this.missed.list.includes(task)) this.queue.addQuote({ ...task, isQuiet: true })
      const uncomputed = await this.queue.settle()
      // The server refuses this save, which brings the login page; after it the same save asks again.
      if (this.hasLogin && !this.vJWT) return true
      if (uncomputed.length) {
        if (await (this.host as MainForm).isOutdated()) return false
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
    /** Fills the row of a field from the first source that has something for it, and from each further one a row of its own. */
    rowByRow(item: SubformColumn): QuotePageParams['convert'] {
      const table = this.fields.get(item.parentWidgetId)!
      const [own = ''] = rowKeyOf(item)
      let isFilled = false
      return async (functionId, chosen) => {
        const rowNoId = isFilled ? table.addBelow!(own) : own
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
      while (this.hasMapInGetLocation()) await new Promise<void>((done) => this.$page.after(200, done))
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
      await this.queue.runAlone(async () => {
        try {
          const isTaken = await this.quoteByHand(
            item,
            functionId,
            chosen.length ? parameters : { acture: 'clearQuoteData' },
            quiet,
            isWanted,
          )
          if (!isTaken) refusal = '已保留原来的明细'
        } catch (failure) {
          refusal = explain(failure)
        }
      })
      return refusal
    },
    async clearManualQuote(item: AnyElement, sources = item.quoteInfo?.quoteArr): Promise<void> {
      for (const { functionId } of sources ?? []) {
        await this.queue.runAlone(async () => void (await this.quoteByHand(item, functionId, { acture: 'clearQuoteData' })))
      }
    },
    /** A field in a row that has gone by now is left alone; `false`: the user would rather keep the rows that the form has. */
    async quoteByHand(
      item: AnyElement,
      functionId: string,
      parameters: { acture: string },
      options?: ApiCallOptions,
      isWanted = () => true,
    ): Promise<boolean> {
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      const rows = rowKeyOf(item)
      if (!isWanted() || (subformId && !this.rowNumbers(subformId, rows).length)) return true
      const { reverts } = this
      const sent = this.asSent()
      const answer = await this.askQuote(functionId, subformId, rows, parameters, options)
      // A choice from cards is all that the field holds.
      const addsFiles = holdsFiles(item) && !hasCards(item, this.host) && parameters.acture === 'convert'
      const extra = { fireUn: fieldKey(item as SubformColumn), functionId, ...sent, quotedRow: rows[0], isManual: true, addsFiles }
      const isCurrent = () => isWanted() && reverts === this.reverts
      if (isCurrent() && (await this.keptTables(answer, extra)).length) return false
      if (isCurrent()) this.convertQuoteData(answer, extra)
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
