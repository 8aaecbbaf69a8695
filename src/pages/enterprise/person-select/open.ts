import { doorTo } from '@/shell/opening'
import type { PickerAnswer, PickerParams } from './picking'

export type { PickerKind } from './directory'
export type { PickedEntry, PickerAnswer, PickerParams } from './picking'

export const persons = doorTo<PickerParams, { confirm: PickerAnswer }>('/pages/enterprise/person-select/index')

/** Lets the user choose persons, or parts of an organisation. Whoever goes back has chosen nothing, and `chosen` hears nothing. */
export const choosePersons = (record: PickerParams, chosen: (answer: PickerAnswer) => void) => persons.open(record, { confirm: chosen })
