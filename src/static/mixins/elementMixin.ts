import { defineComponent, type PropType } from 'vue'
import { valueKindOf } from '@/components/kolt-form/elementTypes'
import type { FormModel } from '@/components/kolt-form/form-model'
import type { AnyElement } from '@/components/kolt-form/form-types'

/** Shared by all form fields. The form runs what depends on a changed value, so that hundreds of fields stay fast. */
export const elementMixin = defineComponent({
  props: {
    item: { type: Object as PropType<AnyElement>, required: true },
    /** The displayed value, as the form stores it. */
    value: { type: null as unknown as PropType<any>, default: '' },
    /** The form that contains the field. */
    parent: { type: Object as PropType<FormModel>, required: true },
  },
  created() {
    this.setRules()
  },
  methods: {
    /** Adds the field's rules to the form. Types with other rules than "required" replace this method. */
    setRules(): void {
      const { un, elementName, funcInfo } = this.item
      if (!funcInfo.notNull || valueKindOf(elementName) === 'nothing') return
      this.parent.pushRules(un, [{ required: true, message: '必填项不能为空', trigger: ['change', 'blur'] }])
    },
    /** The form may have been rebuilt while the user was selecting a value. */
    currentForm(): FormModel {
      return this.parent.view.form ?? this.parent
    },
    setValue(sv: unknown, rv: unknown = sv): void {
      this.currentForm().input({ un: this.item.un, sv, rv }, this.item.un)
    },
    clearWidget(): void {
      this.setValue('')
      this.doComputedAndQuote()
    },
    /** After the user has changed the value: starts the quotes, computations and calculations that depend on it. */
    doComputedAndQuote(): void {
      const { followUps, listMap } = this.currentForm()
      const item = listMap[this.item.un]
      if (item) followUps.fieldLeft(item)
    },
    /** Handles a tap on the value: opens linked records or the quote. Returns whether a quote was opened. */
    manualquote(): boolean {
      const { item, parent } = this
      if (item.penetrate && parent.isShow()) parent.view.triggerPenetrate(item)
      if (parent.isShow() || !item.funcInfo.canShowQuote || item.quoteInfo?.type !== 'Manual') return false
      parent.quotes.run(item)
      return true
    },
  },
})
