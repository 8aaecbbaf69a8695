import { definePageApi } from '@/shell/page-api'
import type { ChosenBefore, PickerAnswer, PickerParams } from './picking'

export type { PickerKind } from './directory'
export type { PickedEntry, PickerAnswer, PickerParams } from './picking'

export const persons = definePageApi<PickerParams, { confirm: PickerAnswer }>('/pages/enterprise/person-select/index')

/** What is kept as ids and names, each joined by commas. */
export function chosenOf(ids: string, names: string): ChosenBefore[] {
  const list = ids.split(',').filter(Boolean)
  return list.map((sourceId, i) => ({ sourceId, name: (list.length === 1 ? names : names.split(',')[i]) ?? '' }))
}

/** Lets the user choose persons, or parts of an organisation. Whoever goes back has chosen nothing, and `chosen` hears nothing. */
export const choosePersons = (record: PickerParams, chosen: (answer: PickerAnswer) => void) => persons.open(record, { confirm: chosen })
