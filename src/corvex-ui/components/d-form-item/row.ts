import { shallowRef } from 'vue'
import type DForm from '../d-form/d-form.vue'
import { findFailure, rulesFor, valueOf, type Rule, type Trigger } from '../d-form/rules'

interface Settings {
  label: string
  prop: string
  required: boolean
}

/** A form row, for its form and its field. The field gets it by `inject: { formItem: { default: undefined } }`. */
export class FormRow {
  private readonly errorMessage = shallowRef('')
  private timer?: ReturnType<typeof setTimeout>

  constructor(
    private readonly id: number,
    private readonly settings: Settings,
    private readonly form: InstanceType<typeof DForm> | undefined,
    private readonly getElement: () => HTMLElement,
  ) {}

  get prop(): string {
    return this.settings.prop
  }
  get required(): boolean {
    return this.settings.required
  }
  get $el(): HTMLElement {
    return this.getElement()
  }
  /** The field's `id`. With `labelId` for `aria-labelledby`, it connects field and label. */
  get fieldId(): string {
    return `field-${this.id}`
  }
  get labelId(): string {
    return `label-${this.id}`
  }
  get validateMessage(): string {
    return this.errorMessage.value
  }
  get validateState(): '' | 'error' {
    return this.errorMessage.value && 'error'
  }

  /** Returns the error message, also to the callback; empty if the value is valid. */
  validation(trigger: Trigger | '' = '', callback?: (failure: string) => void): string {
    const model = this.form?.model ?? {}
    const rules: Rule[] = [this.form?.rules[this.prop] ?? []].flat()
    // While an error is shown, every change checks all rules: it may have fixed the error.
    const checked = this.validateState ? rules : rulesFor(rules, trigger)
    const failure = findFailure(checked, valueOf(model, this.prop), model, this.settings.label)
    this.errorMessage.value = failure
    callback?.(failure)
    return failure
  }
  resetField(): void {
    this.errorMessage.value = ''
  }
  /** Called by the field after a change or when it loses the focus. */
  scheduleValidation(trigger: Trigger): void {
    clearTimeout(this.timer)
    // The page updates the model first.
    this.timer = setTimeout(() => this.validation(trigger), 40)
  }
  cancelValidation(): void {
    clearTimeout(this.timer)
  }
}
