import { definePageApi } from '@/shell/page-api'

export interface MultiSelectOptions {
  options?: readonly object[]
  /** The field of an option that is shown, and the one that is answered. */
  label?: string
  value?: string
  title?: string
  /** Ticked at the start. */
  valueList?: string[]
}

export const multiSelect = definePageApi<MultiSelectOptions, { confirm: string[] }>('/pages/trading/multiple/index', 'multiple')

/** Lets the user tick entries of a list; whoever goes back has changed nothing. */
export const openMultiSelect = (list: MultiSelectOptions, confirm: (values: string[]) => void) => multiSelect.open(list, { confirm })
