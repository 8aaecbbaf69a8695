import { defineComponent, type PropType, type StyleValue } from 'vue'
import { formHost, type AnyElement, type FormHost, type WriteOrigin } from '@/components/kolt-form/host'
import { evaluateFormula, toDecimals } from '@/components/kolt-form/formula'
import { parseJson } from '@/components/kolt-form/formUtils'
import { isEmpty } from '@/components/kolt-form/record'
import { fieldKey } from '@/components/kolt-form/rights'
import type { FieldValue, SubformColumn } from '@/components/kolt-form/types'
import { begin } from '@/utils/begin'

const textOf = (sv: unknown): unknown => (sv !== null && typeof sv === 'object' ? JSON.stringify(sv) : sv || '')

/** What every field of a form shares: its host, its rules, and what a change of its value sets off. */
export const elementMixin = defineComponent({
  inject: { injectedHost: { from: formHost as symbol } },
  props: {
    item: { type: Object as PropType<AnyElement>, required: true },
    /** The shown value as the form holds it. */
    value: { type: [String, Number, Object, Array] as PropType<any>, default: '' },
  },
  emits: {
    input: (_value: FieldValue) => true,
    pageComputed: () => true,
    triggerPenetrate: () => true,
  },
  data: () => ({
    autoQuote: { show: false, list: [] as string[] },
    /** The stored value at the last check, as text. */
    oldSv: '' as unknown,
  }),
  computed: {
    parent(): FormHost {
      return this.injectedHost as FormHost
    },
    /** A value that leads to other records is underlined. */
    customStyle(): StyleValue {
      const shown = this.item.formElements ? this.item.formElements.rv : this.value
      return this.item.penetrate && !isEmpty(shown) ? { textDecoration: 'underline', color: 'var(--primary-text, var(--primary))' } : {}
    },
    showSelectRightSelectIcon(): boolean {
      return this.item.funcInfo.structure === 'left' && !this.item.quoteInfo
    },
  },
  created() {
    this.setRules()
    this.oldSv = textOf(this.item.formElements?.sv)
    this.parent.fields.set(this.item.un, this)
  },
  mounted() {
    const { extParam, isSubform, actionFrom } = this.parent
    if (isEmpty(this.item.formElements?.sv)) return
    const isChild = 'isChild' in this.item
    if (extParam.isEdit === 'New' && !isChild && this.isAutoQuote() && !extParam.bpmDraft) this.parent.addQuote(this.item)
    if (this.isInCalculatePlugin() && (extParam.isEdit === 'New' || (isSubform && actionFrom === 'add'))) this.doCalculateFormula()
  },
  beforeUnmount() {
    if (this.parent.fields.get(this.item.un) === this) this.parent.fields.delete(this.item.un)
  },
  methods: {
    /** A field that validates hands its rules to the form here. */
    setRules(): void {},
    showQuoteIcon(): boolean {
      return this.parent.extParam.isEdit !== 'Show' && this.item.funcInfo.canShowQuote
    },
    isManualQuote(): boolean {
      return this.item.quoteInfo?.type === 'Manual'
    },
    isAutoQuote(): boolean {
      return this.item.quoteInfo?.type === 'Auto'
    },
    clickQuote(): void {
      this.parent.quote(this.item)
    },
    clearManualQuote(): void {
      this.parent.clearManualQuote(this.item)
    },
    setValue(sv: unknown, rv: unknown = sv): void {
      this.$emit('input', { un: this.item.un, sv, rv })
    },
    clearWidget(): void {
      this.setValue('')
      this.doComputedAndQuote()
    },
    canPenetrate(): boolean {
      return Boolean(this.item.penetrate) && this.parent.extParam.isEdit === 'Show'
    },
    /** A tap on the value: leads to other records or opens the quote; tells whether a quote was opened. */
    manualquote(): boolean {
      if (this.canPenetrate()) this.$emit('triggerPenetrate')
      if (!this.showQuoteIcon() || !this.isManualQuote()) return false
      this.clickQuote()
      return true
    },
    /** Notes the stored value and tells whether it differs from the one noted before. */
    hasValChange(): boolean {
      const sv = textOf(this.item.formElements.sv)
      const changed = sv !== this.oldSv
      this.oldSv = sv
      return changed
    },
    /** After the user has changed the value: starts the quotes, computations and calculations that depend on it. */
    doComputedAndQuote(): void {
      const changed = this.hasValChange()
      if (changed && this.isAutoQuote()) {
        if (this.item.quoteInfo!.fuzzyQuery && !isEmpty(this.item.formElements.sv)) return void this.fuzzyQuote()
        this.parent.addQuote(this.item)
      }
      if (changed && this.item.needComputed) this.$emit('pageComputed')
      if (changed && this.item.triOtherWigQ) this.parent.doTriOtherWigQ(this.item.triOtherWigQ)
      if (this.isInCalculatePlugin()) this.doCalculateFormula()
    },
    /** After the form has written the value: goes on from there, but never in a circle. */
    continueQuoteComputed(origin?: WriteOrigin, fireUn?: string, isCalculate = false): void {
      if (this.parent.extParam.isEdit === 'Show') return
      this.hasValChange()
      const startsQuote = origin === 'quote' || origin === 'computed' || origin === 'fuzzyQuote' || origin === 'pda'
      if (startsQuote && this.isAutoQuote() && fireUn !== this.item.un) this.parent.addQuote(this.item)
      if (origin === 'quote' || origin === 'fuzzyQuote' || origin === 'fireComputed' || origin === 'pda') {
        if (this.item.needComputed) this.$emit('pageComputed')
        if (this.item.triOtherWigQ) this.parent.doTriOtherWigQ(this.item.triOtherWigQ)
      }
      if (!isCalculate && this.isInCalculatePlugin()) this.doCalculateFormula()
    },
    /** Looks for the records that the typed text may mean. */
    async fuzzyQuote(): Promise<void> {
      const asked = this.item.formElements.sv
      const isNewest = begin(this, 'fuzzyQuote')
      const path = [this.parent.extParam.bizId, this.item.quoteInfo!.functionId]
      const query = { acture: 'fuzzyQuery', content: asked }
      const answer = await this.$d.api.form.quote.commongQuoteGET<{ items?: string[] }>(query, path).catch(() => undefined)
      if (!answer || !isNewest() || this.item.formElements.sv !== asked) return
      const items = answer.items ?? []
      if (items.length > 1) this.autoQuote = { show: true, list: items }
      else this.takeFuzzy(items[0] ?? asked)
    },
    updateFuzzy(chosen?: string): void {
      this.autoQuote = { show: false, list: [] }
      this.takeFuzzy(chosen || this.item.formElements.sv)
    },
    takeFuzzy(content: string): void {
      this.parent.updateVal(this.item.un, content, content, 'fuzzyQuote')
    },
    isInCalculatePlugin(): boolean {
      return this.item.elementName === 'number' && Boolean(this.item.calculate?.length)
    },
    /** Fills the number fields that a formula links with this one. */
    doCalculateFormula(): void {
      const key = fieldKey(this.item as SubformColumn)
      for (const config of this.item.calculate ?? []) {
        const isMain = key === config.main_variable
        const formula = parseJson<{ text?: string }>(isMain ? config.minor_formula : config.main_formula, {}).text ?? ''
        const targetKey = isMain ? config.minor_variable : config.main_variable
        const targetUn = 'parentWidgetId' in this.item ? targetKey.split('.')[1] : targetKey
        const fields = this.parent.numberElements
        const target = fields.findLast(({ un }) => un === targetUn)
        const result = evaluateFormula(
          formula,
          fields.map(({ calculateName = '', formElements }) => ({ name: calculateName, value: formElements.rv })),
        )
        if (!target || result === undefined) continue
        const text = toDecimals(result, Number(target.elementConfig.data_rule))
        this.parent.updateVal(target.un, text, text, undefined, undefined, true)
      }
    },
  },
})
