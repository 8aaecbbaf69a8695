import { ConvertMoneyToChinese, writesOut } from '@/components/kolt-form/formUtils'
import type { FormModel } from '@/components/kolt-form/form-model'
import type { AnyElement, FieldRule } from '@/components/kolt-form/form-types'
import { trim } from '@/utils/texts'

/** What one kind of text field has of its own. */
export interface Typing {
  rules: (item: AnyElement) => FieldRule[]
  /** The keys that the phone offers. */
  keys?: 'tel' | 'email'
  maxlength?: (item: AnyElement) => number | undefined
  /** How it is stored once the field is left. */
  tidy?: (text: string) => string
}

declare module 'vue' {
  interface ComponentCustomOptions {
    typing?: Typing
  }
}

/** Where the browser grows a field by itself, it needs no copy of its text. */
const grows = globalThis.CSS?.supports('field-sizing', 'content')

/** A text that is typed into a row of a form. */
export function typeInto(item: AnyElement, form: FormModel, { maxlength, keys, tidy }: Typing) {
  const most = maxlength?.(item)
  const set = (text: string) => form.input({ un: item.un, sv: text, rv: text }, item.un)
  /** As it is being typed, and what the form has of it. */
  let typing: { text: string; value: unknown } | undefined
  return {
    most,
    keys,
    hint: item.elementConfig.hint || '请输入',
    copyOf: (text: unknown) => (grows ? undefined : text),
    /** Writing the trimmed text back would eat blanks and half-typed Chinese. */
    shown(): string {
      const value = form.formData[item.un]
      return typing && typing.value === value ? typing.text : value
    },
    typed(event: Event) {
      const field = event.target as HTMLTextAreaElement
      if (!grows) field.parentElement!.dataset.text = field.value
      // Half a word isn't there yet, but nothing that comes late shall take its place.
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
      if (writesOut(item.elementConfig)) {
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
