import { ConvertMoneyToChinese, convertsToChinese } from '@/components/kolt-form/formUtils'
import type { FormModel } from '@/components/kolt-form/form-model'
import type { AnyElement, FieldRule } from '@/components/kolt-form/form-types'
import { trim } from '@/utils/texts'

/** The settings of one kind of text field. */
export interface Typing {
  rules: (item: AnyElement) => FieldRule[]
  /** The phone's keyboard. */
  keys?: 'tel' | 'email'
  maxlength?: (item: AnyElement) => number | undefined
  /** Cleans up the text when the user leaves the field. */
  tidy?: (text: string) => string
}

declare module 'vue' {
  interface ComponentCustomOptions {
    typing?: Typing
  }
}

/** Browsers that adapt a field's height to its text don't need a copy of the text. */
const supportsFieldSizing = globalThis.CSS?.supports('field-sizing', 'content')

/** Handles the input in a text field of a form. */
export function typeInto(item: AnyElement, form: FormModel, { maxlength, keys, tidy }: Typing) {
  const most = maxlength?.(item)
  const set = (text: string) => form.input({ un: item.un, sv: text, rv: text }, item.un)
  /** The text while the user types, and the form's value for it. */
  let typing: { text: string; value: unknown } | undefined
  return {
    most,
    keys,
    hint: item.elementConfig.hint || '请输入',
    copyOf: (text: unknown) => (supportsFieldSizing ? undefined : text),
    /** While the user types, the text stays as typed: the trimmed value would remove spaces and unfinished Chinese words. */
    getText(): string {
      const value = form.formData[item.un]
      return typing && typing.value === value ? typing.text : value
    },
    onInput(event: Event) {
      const field = event.target as HTMLTextAreaElement
      if (!supportsFieldSizing) field.parentElement!.dataset.text = field.value
      // An unfinished word isn't a value yet, but late responses must not replace it.
      if ((event as InputEvent).isComposing) form.logInput(item)
      else set(trim(field.value))
      typing = { text: field.value, value: form.formData[item.un] }
    },
    blur(event: Event) {
      typing = undefined
      const typed = form.formData[item.un]
      const value = tidy && typed ? tidy(String(typed)) : typed
      if (value !== typed) set(value)
      ;(event.target as HTMLTextAreaElement).value = value ?? ''
      if (convertsToChinese(item.elementConfig)) {
        const text = ConvertMoneyToChinese(value)
        if (text !== (value ?? '')) set(text)
      }
      form.followUps.fieldLeft(item)
    },
    clear() {
      set('')
      form.followUps.fieldLeft(item)
    },
  }
}
