import type { AnyElement } from '@/components/kolt-form/form-types'
import { parsePlace } from '@/components/kolt-form/places'
import type { FieldValue } from '@/components/kolt-form/types'
import type { ShellFailure } from '@/shell/network'
import { pages } from '@/shell/pages'
import { deepClone } from '@/utils/clone'
import type { MapPickupValue } from '@/utils/map-service'
import { once } from '@/utils/once'

export type { MapPickupValue }
/** What the pages for places read of a map field. */
export type MapField = Pick<AnyElement, 'elementConfig' | 'formElements'> & {
  funcInfo: { canEdit: boolean }
  /** Stands above a place that is only shown. */
  title?: string
  /** Outside a form the map asks for the key of its service itself, and proposes the place of the phone. */
  askKey?: () => Promise<string>
}

export const mapFieldOf = ({ elementConfig, formElements, funcInfo }: AnyElement): MapField =>
  deepClone({ elementConfig, formElements: { ...formElements, sv: parsePlace(formElements.sv) }, funcInfo: { canEdit: funcInfo.canEdit } })

async function open(onChoose: (place: MapPickupValue) => void) {
  const page = await pages.open('/pages/enterprise/map-pickup/index')
  page.on('confirm', (place) => onChoose(place as MapPickupValue))
  return page
}

/** Shows the place of a map field, and lets the user choose another one if he may. */
export async function openMapPicker(field: MapField, onChoose: (place: MapPickupValue) => void): Promise<void> {
  const page = await open(onChoose)
  page.emit('acceptDataFromOpenerPage', field)
}

/** Opens the map while the phone is still being located; the answer hands the place over, or why there is none. */
export async function openMapPickerAhead(field: MapField, onChoose: (place: MapPickupValue) => void) {
  const page = await open(onChoose)
  page.emit('firstScreenOpenPage', field)
  return (value: FieldValue, failure?: ShellFailure) => {
    page.emit('firstScreenLocationRet', value)
    if (failure) page.emit('firstScreenLocationErr', failure)
  }
}

/** Lets the user choose a place anywhere outside a form. */
export function choosePlace(
  { place, askKey }: { place?: MapPickupValue; askKey: () => Promise<string> },
  onChoose: (place: MapPickupValue) => void,
): Promise<void> {
  const formElements = { un: '', sv: place, rv: place?.address }
  return openMapPicker(
    { elementConfig: { defaultv: '当前位置' }, formElements, funcInfo: { canEdit: true }, askKey: once(askKey) },
    onChoose,
  )
}

/** Shows a place that belongs to no form, with its name and its address. */
export const showPlace = (title: string, place: MapPickupValue) =>
  openMapPicker(
    { title, elementConfig: {}, formElements: { un: '', sv: place, rv: place.address }, funcInfo: { canEdit: false } },
    () => {},
  )
