import { defineComponent, type PropType } from 'vue'
import type { AnyElement, FormHost } from '@/components/kolt-form/host'

/** What every field of a form shares. The form does the work that a value sets off, so that hundreds of fields stay light. */
export const elementMixin = defineComponent({
  props: {
    item: { type: Object as PropType<AnyElement>, required: true },
    /** The shown value as the form holds it. */
    value: { type: null as unknown as PropType<any>, default: '' },
    /** The form that the field stands in. */
    parent: { type: Object as PropType<FormHost>, required: true },
  },
  created() {
    this.setRules()
  },
  methods: {
    /** A field that validates hands its rules to the form here. */
    setRules(): void {},
    setValue(sv: unknown, rv: unknown = sv): void {
      this.parent.input({ un: this.item.un, sv, rv }, this.item.un)
    },
    clearWidget(): void {
      this.setValue('')
      this.doComputedAndQuote()
    },
    /** After the user has changed the value: starts the quotes, computations and calculations that depend on it. */
    doComputedAndQuote(): void {
      this.parent.fieldLeft(this.item)
    },
    /** A tap on the value: leads to other records or opens the quote; tells whether a quote was opened. */
    manualquote(): boolean {
      const { item, parent } = this
      if (item.penetrate && parent.isShow()) parent.triggerPenetrate(item)
      if (parent.isShow() || !item.funcInfo.canShowQuote || item.quoteInfo?.type !== 'Manual') return false
      parent.quotes.run(item)
      return true
    },
  },
})
