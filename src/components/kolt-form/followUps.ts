import { defineComponent, markRaw } from 'vue'
import { hideKeyboard } from '@/shell/device'
import { toast } from '@/shell/notices'
import { begin } from '@/utils/begin'
import { hasAllFiles } from '@/utils/uploads'
import { formMixin } from '@/static/mixins/formMixin'
import { linkedValues } from './formula'
import { notFormSysFields, sameFieldValue, sameValue } from './formUtils'
import type { AnyElement, FormHost, WriteExtra, WriteOrigin } from './host'
import { addFiles, filesOf, filesValue, mostFiles } from './media'
import { noteFilled } from './missed'
import { isEmpty } from './collected-values'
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
    candidates: { un: '', list: [] as string[] },
    /** Searches for what typed texts may mean. */
    searches: Promise.resolve() as Promise<unknown>,
    /** Fields whose search has no answer. */
    unsearched: markRaw(new Set<AnyElement>()),
  }),
  computed: {
    host(): FormHost {
      return this as unknown as FormHost
    },
  },
  methods: {
    /** What a copy begins with stays as it is: the keys of all fields that hold something. */
    copiedKeys(): string[] | undefined {
      const isFilled = ({ formElements, rowCache }: AnyElement) => !isEmpty(formElements.sv) || Boolean(rowCache?.length)
      return this.extParam.isCopy ? this.list.filter(isFilled).map((item) => fieldKey(item as SubformColumn)) : undefined
    },
    /** Defaults of a new record set off the same as typed values, but a formula changes none with another. */
    followDefaults(): void {
      const { extParam, isSubform, actionFrom } = this.host
      const keeps = this.copiedKeys()
      this.seen.clear()
      for (const item of this.list) {
        const { sv } = item.formElements
        if (isEmpty(sv)) continue
        this.seen.set(item.un, textOf(sv))
        const isNew = extParam.isEdit === 'New'
        if (isNew && !isSubform && item.quoteInfo?.type === 'Auto' && !extParam.bpmDraft) this.host.addQuote(item, undefined, keeps)
        if (isNew || (isSubform && actionFrom === 'add')) this.calculate(item, ({ formElements }) => isEmpty(formElements.rv))
      }
    },
    /** Notes the stored value and tells whether it differs from the one noted before. */
    hasValChange({ un, formElements }: AnyElement): boolean {
      const sv = textOf(formElements.sv)
      const changed = sv !== (this.seen.get(un) ?? '')
      this.seen.set(un, sv)
      return changed
    },
    /** Names of the fields whose value has set off nothing yet: somebody types into them, or has to say what is meant. */
    unfollowed(): string[] {
      const isOpen = (item: AnyElement) =>
        item.un === this.candidates.un || this.unsearched.has(item) || textOf(item.formElements.sv) !== (this.seen.get(item.un) ?? '')
      return this.list.filter((item) => item.changed && isOpen(item)).map(({ un }) => un)
    },
    fieldLeft(item: AnyElement): void {
      this.checkField(item.un, 'blur')
      const changed = this.hasValChange(item)
      if (changed) this.host.missed.filled(item)
      if (changed && item.quoteInfo?.type === 'Auto') {
        if (item.quoteInfo.fuzzyQuery && !isEmpty(item.formElements.sv)) {
          this.searches = Promise.all([this.searches, this.fuzzyQuote(item)])
          return
        }
        this.host.addQuote(item)
      }
      if (!changed) return
      this.startDependents(item)
      this.calculate(item)
    },
    /** Before a save: whether all that was entered has arrived in the form; else the user sees what is missing. */
    async hasAllEntries(): Promise<boolean> {
      hideKeyboard()
      await this.searches
      const again = [...this.unsearched]
      this.unsearched.clear()
      await Promise.all(again.map((item) => this.fuzzyQuote(item)))
      if (this.hasMapInGetLocation()) this.$page.frame?.toast('地图正在定位中，请稍等。')
      else return hasAllFiles(this.$page) && !this.candidates.list.length
      return false
    },
    startDependents(item: AnyElement): void {
      if (item.needComputed) this.host.pageComputed(item)
      if (item.triOtherWigQ) this.host.doTriOtherWigQ(item.triOtherWigQ)
    },
    /** After the form has written the value: goes on from there, but never in a circle. */
    continueQuoteComputed(item: AnyElement, origin?: WriteOrigin, { fireUn, brings }: WriteExtra = {}, isCalculate = false): void {
      if (this.isShow()) return
      this.hasValChange(item)
      const startsQuote = origin === 'quote' || origin === 'computed' || origin === 'fuzzyQuote' || origin === 'pda'
      if (startsQuote && item.quoteInfo?.type === 'Auto' && fireUn !== fieldKey(item as SubformColumn)) this.host.addQuote(item)
      if (origin === 'quote' || origin === 'fuzzyQuote' || origin === 'fireComputed' || origin === 'pda') this.startDependents(item)
      if (!isCalculate) this.calculate(item, ({ un }) => !brings?.includes(un))
    },

    /** Looks for the records that the typed text may mean. */
    async fuzzyQuote(item: AnyElement): Promise<void> {
      const asked = item.formElements.sv
      const isNewest = begin(this, `fuzzyQuote ${item.un}`)
      const path = [this.extParam.bizId, item.quoteInfo!.functionId]
      const query = { acture: 'fuzzyQuery', content: asked }
      this.unsearched.add(item)
      const answer = await this.$d.api.form.quote.commongQuoteGET<{ items?: string[] } | null>(query, path).then(
        (found) => found ?? {},
        () => undefined,
      )
      if (!isNewest()) return
      const isOutdated = item.formElements.sv !== asked
      if (answer || isOutdated) this.unsearched.delete(item)
      if (isOutdated) return
      if (!answer) return this.host.quoteMissed(item)
      const list = answer.items ?? []
      if (list.length > 1) this.candidates = { un: item.un, list }
      else this.takeFuzzy(item, list[0] ?? asked)
    },
    updateFuzzy(item: AnyElement, chosen?: string): void {
      this.candidates = { un: '', list: [] }
      this.takeFuzzy(item, chosen || item.formElements.sv)
    },
    takeFuzzy(item: AnyElement, content: string): void {
      this.updateVal(item.un, content, content, 'fuzzyQuote')
    },

    /** What a quote brings for its own field of files, beside those that this holds. */
    withFiles(value: FieldValue, { fireUn }: WriteExtra): FieldValue {
      const item = this.listMap[value.un]
      if (!item || fireUn !== fieldKey(item as SubformColumn)) return value
      const { sv, rv } = item.formElements
      const own = filesOf(sv, rv)
      const most = mostFiles(item)
      const { files, left } = addFiles(own, filesOf(value.sv, value.rv), most)
      if (left.length) toast(`最多${most}个文件，没有加入：${left.map(({ name }) => name).join('、')}`)
      return files.length > own.length ? { un: value.un, ...filesValue(files) } : item.formElements
    },
    /** An answer may bring a whole row: only what differs in it is news, and no formula changes that. */
    takeAnswer(values: FieldValue[], origin?: WriteOrigin, extra?: WriteExtra): void {
      const own = values
        .filter(({ un }) => un !== 'row_no' && notFormSysFields(un))
        .map((value) => (extra?.addsFiles ? this.withFiles(value, extra) : value))
      const known = own.filter((value) => sameFieldValue(value, this.listMap[value.un]?.formElements ?? {}))
      const news = own.filter((value) => !known.includes(value))
      const brings = news.map(({ un }) => un)
      for (const { un, sv, rv } of [...known, ...news]) this.updateVal(un, sv, rv, origin, { ...extra, brings })
    },
    /** Writes a value that did not come from the user's hand and lets the field go on from there. */
    updateVal(un: string, sv: any, rv: any, origin?: WriteOrigin, extra?: WriteExtra, isCalculate = false): void {
      const item = this.listMap[un]
      if (!item) return
      if (item.elementName === 'subform') return this.fields.get(un)?.reRenderSubform?.(rv, origin, extra)
      const value = { un, sv, rv }
      const changed = !sameFieldValue(value, item.formElements)
      const readsAsBefore = sameValue(rv, item.formElements.rv)
      if (changed) item.formElements = value
      this.formData[un] = rv
      if (origin === 'quote' && !isEmpty(sv)) noteQuoted(item.formElements)
      if (!changed && origin !== 'fuzzyQuote') return
      item.changed = true
      if (origin === 'quote' && extra?.functionId && !item.elementConfig?.el) noteFilled(extra.functionId, fieldKey(item as SubformColumn))
      if (this.failures[un]) this.checkField(un)
      // A computation may write the same record in other words each time; its quote would undo what was typed since.
      if (origin === 'computed' && readsAsBefore) this.hasValChange(item)
      else this.continueQuoteComputed(item, origin, extra, isCalculate)
    },

    /** Whether a field holds what a quote has brought, now or before the record was stored. */
    isQuoted(un: string): boolean {
      const item = this.listMap[un]
      if (!item || wasQuoted(item.formElements)) return Boolean(item)
      const isStored = this.isUpdate() && !item.changed && !(item as SubformColumn).wasChanged
      return isStored && !isEmpty(item.formElements.sv)
    },

    /** Fills the number fields that a formula links with this one: they set off what is computed from them, but no further formula. */
    calculate(item: AnyElement, mayFill = (_target: AnyElement): boolean => true): void {
      for (const { target, text } of linkedValues(item, this.numberElements)) {
        if (mayFill(target)) this.updateVal(target.un, text, text, 'fireComputed', undefined, true)
      }
    },
  },
})
