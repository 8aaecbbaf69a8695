import { defineComponent, markRaw } from 'vue'
import { hideKeyboard } from '@/shell/device'
import { toast } from '@/shell/notices'
import { hasAllFiles } from '@/utils/uploads'
import { formMixin } from '@/static/mixins/formMixin'
import { writtenBy } from './changes'
import { linkedValues } from './formula'
import { sameFieldValue, sameValue } from './formUtils'
import { rowOf, spotOf } from './giving'
import type { AnyElement, FillingQuote, FormHost, OcrParam, Question, WriteExtra, WriteOrigin } from './host'
import { addFiles, filesOf, filesValue, mostFiles } from './media'
import { noteFilled } from './filled-fields'
import { isEmpty } from './collected-values'
import { setOffBy } from './origins'
import { noteQuoted, wasQuoted } from './quotes'
import { fieldKey } from './rights'
import type { FieldValue, SubformColumn } from './types'

const textOf = (sv: unknown): unknown => (sv !== null && typeof sv === 'object' ? JSON.stringify(sv) : sv || '')

/** What a changed value sets off: the quotes, computations and calculations that depend on it. */
export const followUps = defineComponent({
  mixins: [formMixin],
  data: () => ({
    /** The stored values at the last check, as texts. */
    seen: markRaw(new Map<string, unknown>()),
  }),
  computed: {
    host(): FormHost {
      return this as unknown as FormHost
    },
  },
  methods: {
    /** Somebody gives a field its value, or is about to. */
    noteGiven(item: AnyElement): void {
      this.host.giving.note(spotOf(item.un, rowOf(item)))
    },
    /** What a copy begins with stays as it is, though its fields are quoted anew; only sums follow. */
    keepCopied(): void {
      const isFilled = ({ formElements, rowCache, elementConfig }: AnyElement) =>
        !elementConfig.el && (!isEmpty(formElements.sv) || Boolean(rowCache?.length))
      if (this.extParam.isCopy) this.list.filter(isFilled).forEach(this.noteGiven)
    },
    /** Defaults of a new record set off the same as typed values, but a formula changes none with another. */
    followDefaults(): void {
      const { extParam, isSubform, actionFrom } = this.host
      this.seen.clear()
      for (const item of this.list) {
        const { sv } = item.formElements
        if (isEmpty(sv)) continue
        this.seen.set(item.un, textOf(sv))
        const isNew = extParam.isEdit === 'New'
        if (isNew && !isSubform && item.quoteInfo?.type === 'Auto' && !extParam.bpmDraft) this.host.addQuote(item)
        if (isNew || (isSubform && actionFrom === 'add')) this.calculate(item, (un) => isEmpty(this.formData[un]))
      }
      if (!isSubform) this.keepCopied()
    },
    /** Notes the stored value and tells whether it differs from the one noted before. */
    hasValChange({ un, formElements }: AnyElement): boolean {
      const sv = textOf(formElements.sv)
      const changed = sv !== (this.seen.get(un) ?? '')
      this.seen.set(un, sv)
      return changed
    },
    /** Names of the fields whose value has set off nothing yet: somebody types into them. */
    unfollowed(): string[] {
      const isTyped = ({ un, changed, formElements }: AnyElement) => changed && textOf(formElements.sv) !== (this.seen.get(un) ?? '')
      return this.list.filter(isTyped).map(({ un }) => un)
    },
    fieldLeft(item: AnyElement): void {
      this.checkField(item.un, 'blur')
      if (!this.hasValChange(item)) return
      const { quoteInfo, formElements } = item
      if (quoteInfo?.type === 'Auto' && quoteInfo.fuzzyQuery && !isEmpty(formElements.sv)) {
        return this.host.addSearch(item)
      }
      if (quoteInfo?.type === 'Auto') this.host.addQuote(item)
      this.startDependents(item)
      for (const un of this.calculate(item)) this.host.giving.note(spotOf(un, rowOf(item)), true)
    },
    /** Before a save: whether all that was entered has arrived in the form; else the user sees what is missing. */
    async hasAllEntries(): Promise<boolean> {
      hideKeyboard()
      await this.host.tasks.retrySearches()
      if (this.hasMapInGetLocation()) toast('地图正在定位中，请稍等。')
      else return hasAllFiles(this.$page) && this.hasChosen()
      return false
    },
    /** Whether nothing is left to choose of what texts may mean; else the user is asked. */
    hasChosen(): boolean {
      const { tasks } = this.host
      tasks.offered = this.list.map((item) => tasks.foundFor(item)).find(Boolean)
      return !tasks.offered
    },
    startDependents(item: AnyElement, quote?: FillingQuote): void {
      if (item.needComputed) this.host.pageComputed(item)
      if (item.triOtherWigQ) this.host.quotes.renew(item.triOtherWigQ, quote)
    },
    /** After the form has written the value: goes on from there, but never in a circle. */
    continueQuoteComputed(item: AnyElement, origin?: WriteOrigin, { quote, mayFill }: WriteExtra = {}): void {
      if (this.isShow()) return
      this.hasValChange(item)
      const setOff = setOffBy(origin, item, quote)
      if (setOff.quote) this.host.addQuote(item)
      if (setOff.dependents) this.startDependents(item, quote)
      this.calculate(item, mayFill)
    },

    /** The form as an answer will speak of it. */
    question(): Question {
      return { ...this.host.giving.cause, values: this.list.map(({ formElements }) => formElements) }
    },
    /** What a quote brings for its own field of files, beside those that this holds. */
    withFiles(value: FieldValue, { fireUn }: FillingQuote): FieldValue {
      const item = this.listMap[value.un]
      if (!item || fireUn !== fieldKey(item as SubformColumn)) return value
      const { sv, rv } = item.formElements
      const own = filesOf(sv, rv)
      const most = mostFiles(item)
      const { files, left } = addFiles(own, filesOf(value.sv, value.rv), most)
      if (left.length) toast(`最多${most}个文件，没有加入：${left.map(({ name }) => name).join('、')}`)
      return files.length > own.length ? { un: value.un, ...filesValue(files) } : item.formElements
    },
    /** Writes what an answer changes. */
    takeAnswer(answer: FieldValue[], origin?: WriteOrigin, extra: WriteExtra = {}): void {
      const { question, quote } = extra
      const { giving } = this.host
      const row = rowOf(this.list[0]!)
      const own = answer.filter(({ un }) => un in this.listMap)
      const values = quote?.byHand?.addsFiles ? own.map((value) => this.withFiles(value, quote)) : own
      const tables = values.filter(({ un }) => this.listMap[un]!.elementName === 'subform')
      const single = values.filter((value) => !tables.includes(value))
      const { changes, mayFill } = writtenBy(single, this.listMap, { fields: this.listMap, giving, row }, question)
      const isKept = (un: string) => giving.isSince(un, question?.since ?? Infinity)
      giving.goOnFrom(question, () => {
        for (const { un, sv, rv } of changes) this.updateVal(un, sv, rv, origin, { mayFill, ...extra })
        for (const { un, rv } of tables) if (!isKept(un)) this.updateVal(un, null, rv, origin, extra)
      })
      if (origin !== 'quote') return
      for (const value of values) {
        const { formElements } = this.listMap[value.un]!
        if (!isEmpty(value.sv) && sameFieldValue(value, formElements)) noteQuoted(formElements)
      }
    },
    async doOCR(param: OcrParam): Promise<void> {
      const question = this.question()
      const found = await this.recognise(param)
      const values = found.map((value) => ({ ...value, un: value.un.split('.').at(-1)! }))
      this.takeAnswer(values, 'quote', { question })
    },
    /** Writes a value that did not come from the user's hand and lets the field go on from there. */
    updateVal(un: string, sv: any, rv: any, origin?: WriteOrigin, extra: WriteExtra = {}): void {
      const item = this.listMap[un]
      if (!item) return
      if (item.elementName === 'subform') return this.fields.get(un)?.reRenderSubform?.(rv, origin, extra)
      const value = { un, sv, rv }
      const changed = !sameFieldValue(value, item.formElements)
      const readsAsBefore = sameValue(rv, item.formElements.rv)
      if (changed) item.formElements = value
      this.formData[un] = rv
      if (changed) this.selectOpen(un)
      // A scanned code is given, too.
      if (origin === 'pda') this.noteGiven(item)
      if (!changed && origin !== 'fuzzyQuote') return
      item.changed = true
      if (extra.quote && !item.elementConfig?.el) noteFilled(extra.quote.functionId, fieldKey(item as SubformColumn))
      if (this.failures[un]) this.checkField(un)
      // A computation may write the same record in other words each time; its quote would undo what was typed since.
      if (origin === 'computed' && readsAsBefore) this.hasValChange(item)
      else this.continueQuoteComputed(item, origin, extra)
    },
    /** Whoever is about to type where something has come by itself replaces it. */
    selectOpen(un: string): void {
      const field = document.activeElement
      if (field?.id === this.idOf(un)) void this.$nextTick(() => (field as HTMLTextAreaElement).select?.())
    },

    /** Whether a field holds what a quote has brought, now or before the record was stored. */
    isQuoted(un: string): boolean {
      const item = this.listMap[un]
      if (!item || wasQuoted(item.formElements)) return Boolean(item)
      const isStored = this.isUpdate() && !item.changed && !(item as SubformColumn).wasChanged
      return isStored && !isEmpty(item.formElements.sv)
    },

    /**
     * Fills the number fields that a formula links with this one: they set off what is computed from them, but no further formula
     * beside them. Rows follow every number of the form.
     */
    calculate(item: AnyElement, mayFill = (_un: string): boolean => true): string[] {
      const filled: string[] = []
      for (const { target, text } of linkedValues(item, this.numberElements)) {
        if (!mayFill(target.un)) continue
        this.updateVal(target.un, text, text, 'fireComputed', { mayFill: () => false })
        filled.push(target.un)
      }
      for (const field of this.fields.values()) field.followNumber?.(item)
      return filled
    },
  },
})
