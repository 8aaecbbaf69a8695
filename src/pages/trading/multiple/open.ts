import { definePageApi } from '@/shell/page-api'

export interface MultiSelectOptions {
  options?: readonly object[]
  /** The fields of an option that hold its displayed text and its returned value. */
  label?: string
  value?: string
  title?: string
  /** Selected at the start. */
  valueList?: string[]
}

export const multiSelect = definePageApi<MultiSelectOptions, { confirm: string[] }>('/pages/trading/multiple/index', 'multiple')

/** Lets the user select several options. `confirm` isn't called if the user goes back. */
export const openMultiSelect = (list: MultiSelectOptions, confirm: (values: string[]) => void) => multiSelect.open(list, { confirm })
