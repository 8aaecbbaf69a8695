import { defineComponent, type PropType } from 'vue'
import type { FormModel } from '@/components/kolt-form/form-model'
import type { AnyElement } from '@/components/kolt-form/form-types'

/** What every field of a form shares. The form does the work that a value sets off, so that hundreds of fields stay light. */
export const elementMixin = defineComponent({
  props: {
    item: { type: Object as PropType<AnyElement>, required: true },
    /** The shown value as the form holds it. */
    value: { type: null as unknown as PropType<any>, default: '' },
    /** The form that the field stands in. */
    parent: { type: Object as PropType<FormModel>, required: true },
  },
  created() {
    this.setRules()
  },
  methods: {
    /** A field that validates hands its rules to the form here. */
    setRules(): void {},
    /** What was chosen while the form was built anew belongs into the one that stands there by now. */
    formNow(): FormModel {
      return this.parent.view.form ?? this.parent
    },
    setValue(sv: unknown, rv: unknown = sv): void {
      this.formNow().input({ un: this.item.un, sv, rv }, this.item.un)
    },
    clearWidget(): void {
      this.setValue('')
      this.doComputedAndQuote()
    },
    /** After the user has changed the value: starts the quotes, computations and calculations that depend on it. */
    doComputedAndQuote(): void {
      const { followUps, listMap } = this.formNow()
      const item = listMap[this.item.un]
      if (item) followUps.fieldLeft(item)
    },
    /** A tap on the value: leads to other records or opens the quote; tells whether a quote was opened. */
    manualquote(): boolean {
      const { item, parent } = this
      if (item.penetrate && parent.isShow()) parent.view.triggerPenetrate(item)
      if (parent.isShow() || !item.funcInfo.canShowQuote || item.quoteInfo?.type !== 'Manual') return false
      parent.quotes.run(item)
      return true
    },
  },
})
