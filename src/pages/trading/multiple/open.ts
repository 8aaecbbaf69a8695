import { definePageApi } from '@/shell/page-api'

export interface Several {
  options?: readonly object[]
  /** The field of an option that is shown, and the one that is answered. */
  label?: string
  value?: string
  title?: string
  /** Ticked at the start. */
  valueList?: string[]
}

export const several = definePageApi<Several, { confirm: string[] }>('/pages/trading/multiple/index', 'multiple')

/** Lets the user tick entries of a list; whoever goes back has changed nothing. */
export const tickSeveral = (list: Several, confirm: (values: string[]) => void) => several.open(list, { confirm })
