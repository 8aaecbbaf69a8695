import { openWith } from '@/shell/page-api'

export type Key = string | number

interface Selection {
  title: string
  list: { key: Key; value: string }[]
  /** Ticked at the start. */
  activeList: Key[]
  max?: number
  /** At the maximum a new tick takes the place of an earlier one. */
  overflowMaxMode?: true
  showReset?: true
  /** Nothing ticked is an answer, too. */
  allowNo?: true
}

/** Lets the user tick several entries of a list. */
export const chooseSeveral = (selection: Selection, chosen: (keys: Key[]) => void) =>
  openWith<{ confirm: Key[] }>('/pages/bcenterbiz/multi-select/index', { query: { ...selection }, on: { confirm: chosen } })
