import type { AnyElement } from '@/components/kolt-form/form-types'
import { parsePlace } from '@/components/kolt-form/places'
import type { FieldValue } from '@/components/kolt-form/types'
import type { ShellFailure } from '@/shell/network'
import { pages } from '@/shell/pages'
import { deepClone } from '@/utils/clone'
import type { MapPickupValue } from '@/utils/map-service'
import { once } from '@/utils/once'

export type { MapPickupValue }
/** The part of a map field that the map pages need. */
export type MapField = Pick<AnyElement, 'elementConfig' | 'formElements'> & {
  funcInfo: { canEdit: boolean }
  /** The page title for a place that is only shown. */
  title?: string
  /** Only outside a form: loads the map service's key. The map then proposes the phone's position. */
  loadMapKey?: () => Promise<string>
}

export const mapFieldOf = ({ elementConfig, formElements, funcInfo }: AnyElement): MapField =>
  deepClone({ elementConfig, formElements: { ...formElements, sv: parsePlace(formElements.sv) }, funcInfo: { canEdit: funcInfo.canEdit } })

async function open(onChoose: (place: MapPickupValue) => void) {
  const page = await pages.open('/pages/enterprise/map-pickup/index')
  page.on('confirm', (place) => onChoose(place as MapPickupValue))
  return page
}

/** Shows the place of a map field, and lets the user change it if allowed. */
export async function openMapPicker(field: MapField, onChoose: (place: MapPickupValue) => void): Promise<void> {
  const page = await open(onChoose)
  page.emit('acceptDataFromOpenerPage', field)
}

/** Opens the map while the phone is still being located; the returned function passes on the position, or the failure. */
export async function openMapPickerAhead(field: MapField, onChoose: (place: MapPickupValue) => void) {
  const page = await open(onChoose)
  page.emit('firstScreenOpenPage', field)
  return (value: FieldValue, failure?: ShellFailure) => {
    page.emit('firstScreenLocationRet', value)
    if (failure) page.emit('firstScreenLocationErr', failure)
  }
}

/** Lets the user select a place that belongs to no form. */
export function choosePlace(
  { place, loadMapKey }: { place?: MapPickupValue; loadMapKey: () => Promise<string> },
  onChoose: (place: MapPickupValue) => void,
): Promise<void> {
  const formElements = { un: '', sv: place, rv: place?.address }
  return openMapPicker(
    { elementConfig: { defaultv: '当前位置' }, formElements, funcInfo: { canEdit: true }, loadMapKey: once(loadMapKey) },
    onChoose,
  )
}

/** Shows a place that belongs to no form, with its name and its address. */
export const showPlace = (title: string, place: MapPickupValue) =>
  openMapPicker(
    { title, elementConfig: {}, formElements: { un: '', sv: place, rv: place.address }, funcInfo: { canEdit: false } },
    () => {},
  )
