import { openWith } from '@/shell/opening'
import type { PickerAnswer, PickerParams } from './picking'

export type { PickerKind } from './directory'
export type { PickedEntry, PickerAnswer, PickerParams } from './picking'

/** Lets the user choose persons, or parts of an organisation. Whoever goes back has chosen nothing, and `chosen` hears nothing. */
export function choosePersons(record: PickerParams, chosen: (answer: PickerAnswer) => void) {
  return openWith<{ confirm: PickerAnswer }>('/pages/enterprise/person-select/index', { record, on: { confirm: chosen } })
}
