import { shallowRef } from 'vue'
import type DForm from '../d-form/d-form.vue'
import { findFailure, rulesFor, valueOf, type Rule, type Trigger } from '../d-form/rules'

interface Settings {
  label: string
  prop: string
  required: boolean
}

/** A row of a form, as its form and its field know it. The field finds it by `inject: { formItem: { default: undefined } }`. */
export class FormRow {
  private readonly failure = shallowRef('')
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly id: number,
    private readonly settings: Settings,
    private readonly form: InstanceType<typeof DForm> | undefined,
    private readonly root: () => HTMLElement,
  ) {}

  get prop(): string {
    return this.settings.prop
  }
  get required(): boolean {
    return this.settings.required
  }
  get $el(): HTMLElement {
    return this.root()
  }
  /** For `id` and `aria-labelledby` of the field, so that the label names it. */
  get fieldId(): string {
    return `field-${this.id}`
  }
  get labelId(): string {
    return `label-${this.id}`
  }
  get validateMessage(): string {
    return this.failure.value
  }
  get validateState(): '' | 'error' {
    return this.failure.value && 'error'
  }

  /** Answers, and calls back with, the failure text; it is empty when the value passes. */
  validation(trigger: Trigger | '' = '', callback?: (failure: string) => void): string {
    const model = this.form?.model ?? {}
    const rules: Rule[] = [this.form?.rules[this.prop] ?? []].flat()
    // While a failure shows, any change may have mended it.
    const checked = this.validateState ? rules : rulesFor(rules, trigger)
    const failure = findFailure(checked, valueOf(model, this.prop), model, this.settings.label)
    this.failure.value = failure
    callback?.(failure)
    return failure
  }
  resetField(): void {
    this.failure.value = ''
  }
  /** The field tells that its value has changed, or that it has been left. */
  scheduleValidation(trigger: Trigger): void {
    clearTimeout(this.timer)
    // The page first takes over the new value.
    this.timer = setTimeout(() => this.validation(trigger), 40)
  }
  cancelValidation(): void {
    clearTimeout(this.timer)
  }
}
