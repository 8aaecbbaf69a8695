import { definePageApi } from '@/shell/page-api'
import type { EarlierChoice, PickerResult, PickerParams } from './selection'

export type { PickerKind } from './directory'
export type { PickedEntry, PickerResult, PickerParams } from './selection'

export const personPickerPage = definePageApi<PickerParams, { confirm: PickerResult }>('/pages/enterprise/person-select/index')

/** Reads a selection that is stored as ids and names, each joined by commas. */
export function parseChosen(ids: string, names: string): EarlierChoice[] {
  const list = ids.split(',').filter(Boolean)
  return list.map((sourceId, i) => ({ sourceId, name: (list.length === 1 ? names : names.split(',')[i]) ?? '' }))
}

/** Lets the user select persons or parts of an organisation. `onChoose` isn't called if the user goes back. */
export const choosePersons = (params: PickerParams, onChoose: (result: PickerResult) => void) =>
  personPickerPage.open(params, { confirm: onChoose })
