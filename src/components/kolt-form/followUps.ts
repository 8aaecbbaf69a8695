import { defineComponent, markRaw } from 'vue'
import { unveiled } from '@/http/endpoints'
import { hideKeyboard } from '@/shell/device'
import { toast } from '@/shell/notices'
import { wishes } from '@/shell/wishes'
import { begin } from '@/utils/begin'
import { hasAllFiles } from '@/utils/uploads'
import { formMixin } from '@/static/mixins/formMixin'
import { changesIn } from './changes'
import { linkedValues } from './formula'
import { sameFieldValue, sameValue } from './formUtils'
import { rowOf, spotOf } from './giving'
import type { AnyElement, FillingQuote, Find, FormHost, OcrParam, Question, WriteExtra, WriteOrigin } from './host'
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
    /** Texts that quotes offer for typed ones, by the names of their fields. */
    finds: {} as Record<string, Find>,
    /** The field whose finds are to be chosen from now. */
    choosing: '',
    /** Searches for what typed texts may mean. */
    searches: Promise.resolve() as Promise<unknown>,
    /** Fields whose search has no answer, and when they were left. */
    unsearched: markRaw(new Map<AnyElement, number>()),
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
      this.dropFinds(item.un)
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
    /** Names of the fields whose value has set off nothing yet: somebody types into them, or has to say what is meant. */
    unfollowed(): string[] {
      const isOpen = (item: AnyElement) =>
        item.un in this.finds || this.unsearched.has(item) || textOf(item.formElements.sv) !== (this.seen.get(item.un) ?? '')
      return this.list.filter((item) => item.changed && isOpen(item)).map(({ un }) => un)
    },
    fieldLeft(item: AnyElement): void {
      this.checkField(item.un, 'blur')
      if (!this.hasValChange(item)) return
      this.host.missed.filled(item)
      const { quoteInfo, formElements } = item
      if (quoteInfo?.type === 'Auto' && quoteInfo.fuzzyQuery && !isEmpty(formElements.sv)) {
        this.searches = Promise.all([this.searches, this.fuzzyQuote(item)])
        return
      }
      if (quoteInfo?.type === 'Auto') this.host.addQuote(item)
      this.startDependents(item)
      for (const un of this.calculate(item)) this.host.giving.note(spotOf(un, rowOf(item)), true)
    },
    /** Before a save: whether all that was entered has arrived in the form; else the user sees what is missing. */
    async hasAllEntries(): Promise<boolean> {
      hideKeyboard()
      await this.searched()
      const again = [...this.unsearched]
      this.unsearched.clear()
      await Promise.all(again.map(([item, since]) => this.fuzzyQuote(item, since)))
      if (this.hasMapInGetLocation()) this.$page.frame?.toast('地图正在定位中，请稍等。')
      else return hasAllFiles(this.$page) && this.hasChosen()
      return false
    },
    /** Waits until the searches for what was typed have ended. */
    searched(): Promise<unknown> {
      return this.searches.finally(wishes.question())
    },
    /** Whether nothing is left to be chosen; else the user may do so now. */
    hasChosen(): boolean {
      const [un] = Object.keys(this.finds)
      if (un) this.offerFinds(un)
      return !un
    },
    offerFinds(un: string): void {
      this.choosing = un
    },
    startDependents(item: AnyElement, since?: number): void {
      if (item.needComputed) this.host.pageComputed(item, undefined, false, since)
      if (item.triOtherWigQ) this.host.doTriOtherWigQ(item.triOtherWigQ)
    },
    /** After the form has written the value: goes on from there, but never in a circle. */
    continueQuoteComputed(item: AnyElement, origin?: WriteOrigin, { question, quote, mayFill }: WriteExtra = {}): void {
      if (this.isShow()) return
      this.hasValChange(item)
      const startsQuote = origin === 'quote' || origin === 'computed' || origin === 'fuzzyQuote' || origin === 'pda'
      const since = question?.since(rowOf(item))
      if (startsQuote && item.quoteInfo?.type === 'Auto' && quote?.fireUn !== fieldKey(item as SubformColumn)) {
        this.host.addQuote(item, undefined, since)
      }
      if (origin === 'quote' || origin === 'fuzzyQuote' || origin === 'fireComputed' || origin === 'pda') this.startDependents(item, since)
      this.calculate(item, mayFill)
    },

    /** Looks for the records that the typed text may mean. */
    async fuzzyQuote(item: AnyElement, left?: number): Promise<void> {
      const since = left ?? this.host.giving.now
      const asked = item.formElements.sv
      const isNewest = begin(this, `fuzzyQuote ${item.un}`)
      const path = [this.extParam.bizId, item.quoteInfo!.functionId]
      const query = { acture: 'fuzzyQuery', content: asked }
      this.unsearched.set(item, since)
      const answer = await this.$d.api.form.quote.commongQuoteGET<{ items?: string[] } | null>(query, path, unveiled).then(
        (found) => found ?? {},
        () => undefined,
      )
      if (!isNewest()) return
      const isOutdated = item.formElements.sv !== asked
      if (answer || isOutdated) this.unsearched.delete(item)
      if (isOutdated) return
      if (!answer) return this.host.quoteMissed(item, since)
      const list = answer.items ?? []
      if (list.length < 2) return this.takeFuzzy(item, list[0] ?? asked, since)
      this.finds[item.un] = { list, since }
      if (!wishes.isPast()) this.offerFinds(item.un)
    },
    /** Without a choice the text stays as it was typed. */
    updateFuzzy(item: AnyElement, chosen?: string): void {
      const { since } = this.finds[item.un]!
      this.dropFinds(item.un)
      this.takeFuzzy(item, chosen || item.formElements.sv, since)
    },
    dropFinds(un: string): void {
      delete this.finds[un]
      if (this.choosing === un) this.choosing = ''
    },
    takeFuzzy(item: AnyElement, content: string, since: number): void {
      this.updateVal(item.un, content, content, 'fuzzyQuote', { question: { since: () => since } })
    },

    /** The form as an answer will speak of it. */
    question(moment?: number): Question {
      const since = moment ?? this.host.giving.now
      return { since: () => since, values: this.list.map(({ formElements }) => formElements) }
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
    /** Writes what an answer changes. No formula changes that, nor what somebody has given himself since. */
    takeAnswer(answer: FieldValue[], origin?: WriteOrigin, extra: WriteExtra = {}): void {
      const { question, quote } = extra
      const { giving } = this.host
      const row = rowOf(this.list[0]!)
      const since = question?.since(row) ?? Infinity
      const isKept = (un: string) => giving.isSince(spotOf(un, row), since)
      const own = answer.filter(({ un }) => un in this.listMap)
      const values = quote?.byHand?.addsFiles ? own.map((value) => this.withFiles(value, quote)) : own
      const tables = values.filter(({ un }) => this.listMap[un]!.elementName === 'subform')
      const single = values.filter((value) => !tables.includes(value))
      const changes = changesIn(single, this.listMap, { fields: this.listMap, sent: question?.values, isKept })
      const brought = new Set(changes.map(({ un }) => un))
      const mayFill = (un: string) => !brought.has(un) && !giving.isOwnSince(spotOf(un, row), since)
      for (const { un, sv, rv } of changes) this.updateVal(un, sv, rv, origin, { ...extra, mayFill })
      for (const { un, rv } of tables) if (!isKept(un)) this.updateVal(un, null, rv, origin, extra)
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
      if (changed) {
        this.dropFinds(un)
        this.selectOpen(un)
      }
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

    /** Fills the number fields that a formula links with this one: they set off what is computed from them, but no further formula. */
    calculate(item: AnyElement, mayFill = (_un: string): boolean => true): string[] {
      const filled: string[] = []
      for (const { target, text } of linkedValues(item, this.numberElements)) {
        if (!mayFill(target.un)) continue
        this.updateVal(target.un, text, text, 'fireComputed', { mayFill: () => false })
        filled.push(target.un)
      }
      return filled
    },
  },
})
