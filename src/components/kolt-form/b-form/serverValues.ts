import { defineComponent, markRaw, type PropType } from 'vue'
import type { AnyElement, WriteExtra, WriteOrigin } from '@/components/kolt-form/host'
import { followUps } from '@/components/kolt-form/followUps'
import { parseJson, sameFieldValue } from '@/components/kolt-form/formUtils'
import { FormQueue, type AutoQuoteTask, type ComputeTask } from '@/components/kolt-form/queue'
import { collectForm, collectSubform, type CollectMode } from '@/components/kolt-form/record'
import { fieldKey } from '@/components/kolt-form/rights'
import type { FieldValue, FormDataRecord, FormElementRecord, SavedFormRecord, SubformColumn } from '@/components/kolt-form/types'
import { hideLoading, showLoading } from '@/shell/notices'

/** The answer of a quote. */
interface QuoteAnswer {
  formDataJson?: string
  updateSubDatas?: Record<string, number[]>
  insertSubDatas?: Record<string, number[]>
}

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
  data: () => ({ queue: undefined as unknown as FormQueue }),
  created() {
    this.queue = markRaw(
      new FormQueue({
        compute: (tasks) => this.doComputed(tasks),
        autoQuote: (task) => this.doQuote(task, false),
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
    getFormData(onlyChanged = false, mode?: CollectMode): SavedFormRecord {
      const options = { onlyChanged, mode: mode ?? this.extParam.isEdit }
      return collectForm(
        this.list as FormElementRecord[],
        options,
        this.runningData?.version,
        (item) => this.fields.get(item.un)?.getFormData?.(options) ?? collectSubform(item, item.rowCache ?? [], [], options),
      )
    },
    hasQuoteComputedExe(): boolean {
      return this.queue.isBusy
    },

    /** Writes a value that did not come from the user's hand and lets the field go on from there. */
    updateVal(un: string, sv: any, rv: any, origin?: WriteOrigin, extra?: WriteExtra, isCalculate = false): void {
      const item = this.listMap[un]
      if (!item) return
      if (item.elementName === 'subform') return this.fields.get(un)?.reRenderSubform?.(rv, origin, extra)
      const value = { un, sv, rv }
      const changed = !sameFieldValue(value, item.formElements)
      item.formElements = value
      this.formData[un] = rv
      if (!changed && origin !== 'fuzzyQuote') return
      item.changed = true
      this.checkField(un, 'change')
      this.continueQuoteComputed(item, origin, extra?.fireUn, isCalculate)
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
      for (const { un, sv, rv } of answer?.formData?.formElements ?? []) this.updateVal(un, sv, rv, 'computed')
    },
    rowNumbers(subformUn: string, rows: string[]): number[] {
      const table = this.fields.get(subformUn)
      return [...new Set(rows)].map((row) => table?.getRowNoByRowNoId?.(row)).filter((number) => number !== undefined)
    },

    addQuote(item: AnyElement, rowNoId?: string): void {
      const rows = rowNoId ? [rowNoId] : rowKeyOf(item)
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      this.queue.addQuote({ functionId: item.quoteInfo!.functionId!, triggerUn: fieldKey(item as SubformColumn), subformId, rows })
    },
    async doQuote(task: AutoQuoteTask, byTap: boolean): Promise<void> {
      const table = task.subformId ? this.listMap[task.subformId] : undefined
      const canAppend = !table || Boolean(table.funcInfo.canAPPEND)
      const answer = await this.askQuote(task.functionId, task.subformId, task.rows, {
        acture: 'autoQuote',
        bindv: task.triggerUn,
        needresp: byTap,
        dataState: this.extParam.from === 'flow' ? 'temp' : 'formal',
        appendSubData: canAppend,
      })
      if (!canAppend) delete answer.insertSubDatas
      this.convertQuoteData(answer, { fireUn: task.triggerUn, functionId: task.functionId })
    },
    askQuote(functionId: string, subformId: string | undefined, rows: string[], parameters: object): Promise<QuoteAnswer> {
      const chooseDataNos = subformId && { chooseDataNos: this.rowNumbers(subformId, rows).map((number) => number - 1) }
      const formDataJson = JSON.stringify(this.getFormData(false, 'quote'))
      return this.$d.api.form.quote.commonQuote<QuoteAnswer>(
        { ...parameters, formDataJson, ...(chooseDataNos || {}) },
        [this.extParam.bizId, functionId],
        { noNeedShowLoading: true },
      )
    },
    convertQuoteData(answer: QuoteAnswer, extra: WriteExtra): void {
      const { formElements = [] } = parseJson<{ formElements?: FieldValue[] }>(answer.formDataJson, {})
      const { updateSubDatas, insertSubDatas } = answer
      for (const { un, sv, rv } of formElements) this.updateVal(un, sv, rv, 'quote', { ...extra, updateSubDatas, insertSubDatas })
    },

    /** The quote button of a field. */
    async quote(item: AnyElement): Promise<void> {
      const info = item.quoteInfo!
      if (info.styleType !== 1 && this.hasMapInGetLocation()) return this.$page.frame?.toast('地图还在定位，请稍候再试')
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      const rows = rowKeyOf(item)
      if (info.type === 'Auto') {
        const task = { functionId: info.functionId!, triggerUn: fieldKey(item as SubformColumn), subformId, rows }
        return this.queue.runAlone(() => this.doQuote(task, true))
      }
      await this.queue.idle()
      const page = await this.$pages.open('/pages/enterprise/form-quote/index', { isFromSubform: Boolean(subformId) })
      page.emit('transParam', {
        bizId: this.extParam.bizId,
        isFlow: this.extParam.from === 'flow',
        formData: this.getFormData(false, 'quote'),
        quoteInfo: info.quoteArr?.map(({ functionId, title }) => ({ logicId: functionId, title })),
        BForm: this,
      })
      page.on('toast', (text) => this.$page.frame?.toast(text))
      page.on('quoteConfirm', (chosen: { answer: QuoteAnswer; functionId: string }) => {
        this.convertQuoteData(chosen.answer, { fireUn: fieldKey(item as SubformColumn), isManual: true, functionId: chosen.functionId })
        page.emit('setInQuoting', false)
      })
    },
    async clearManualQuote(item: AnyElement): Promise<void> {
      const subformId = (item as Partial<SubformColumn>).parentWidgetId
      for (const { functionId } of item.quoteInfo?.quoteArr ?? []) {
        await this.queue.runAlone(async () => {
          const answer = await this.askQuote(functionId, subformId, rowKeyOf(item), { acture: 'clearQuoteData' })
          this.convertQuoteData(answer, { fireUn: fieldKey(item as SubformColumn), functionId })
        })
      }
    },
    doTriOtherWigQ(names: string[]): void {
      for (const item of names.map((un) => this.listMap[un]).filter((it) => it !== undefined)) {
        void this.clearManualQuote(item)
        this.fields.get(`quote-${item.un}`)?.refreshData?.()
      }
    },
  },
})
