import { openWith } from '@/shell/page-api'

export type Key = string | number

interface Selection {
  title: string
  list: { key: Key; value: string }[]
  /** Selected at first. */
  activeList: Key[]
  max?: number
  /** At the maximum, a new selection replaces an earlier one. */
  overflowMaxMode?: true
  showReset?: true
  /** An empty selection can be confirmed. */
  allowNo?: true
}

/** Lets the user select several entries of a list. */
export const chooseSeveral = (selection: Selection, chosen: (keys: Key[]) => void) =>
  openWith<{ confirm: Key[] }>('/pages/bcenterbiz/multi-select/index', { query: { ...selection }, on: { confirm: chosen } })
