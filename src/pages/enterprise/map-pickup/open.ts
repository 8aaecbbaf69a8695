import type { AnyElement } from '@/components/kolt-form/host'
import type { FieldValue } from '@/components/kolt-form/types'
import type { ShellFailure } from '@/shell/network'
import { hideLoading, showLoading } from '@/shell/notices'
import { pages } from '@/shell/pages'
import { deepClone } from '@/utils/clone'
import { currentPlace, type MapPickupValue } from '@/utils/map-service'

export type { MapPickupValue }
/** What the pages for places read of a map field. */
export type MapField = Pick<AnyElement, 'elementConfig' | 'formElements'> & {
  funcInfo: { canEdit: boolean }
  /** Stands above a place that is only shown. */
  title?: string
}

export const mapFieldOf = ({ elementConfig, formElements, funcInfo }: AnyElement): MapField =>
  deepClone({ elementConfig, formElements, funcInfo: { canEdit: funcInfo.canEdit } })

async function open(chosen: (place: MapPickupValue) => void) {
  const page = await pages.open('/pages/enterprise/map-pickup/index')
  page.on('confirm', (place) => chosen(place as MapPickupValue))
  return page
}

/** Shows the place of a map field, and lets the user choose another one if he may. */
export async function openMapPicker(field: MapField, chosen: (place: MapPickupValue) => void): Promise<void> {
  const page = await open(chosen)
  page.emit('acceptDataFromOpenerPage', field)
}

/** Opens the map while the phone is still being located; the answer hands the place over, or why there is none. */
export async function openMapPickerAhead(field: MapField, chosen: (place: MapPickupValue) => void) {
  const page = await open(chosen)
  page.emit('firstScreenOpenPage', field)
  return (value: FieldValue, failure?: ShellFailure) => {
    page.emit('firstScreenLocationRet', value)
    if (failure) page.emit('firstScreenLocationErr', failure)
  }
}

/** Where to begin when no place is chosen yet: whoever enters one mostly stands there. */
export async function placeOfPhone(key: string): Promise<MapPickupValue | undefined> {
  showLoading('正在定位')
  const here = await currentPlace(key).finally(hideLoading)
  return here.address ? here : undefined
}

/** Lets the user choose a place anywhere outside a form. `key` opens the map service, `region` is the area code that the place must lie in. */
export function choosePlace(
  {
    place,
    key,
    region = { key: '100000', value: '全国' },
  }: { place?: MapPickupValue; key: string; region?: { key: string; value: string } },
  chosen: (place: MapPickupValue) => void,
): Promise<void> {
  const elementConfig = { defaultv: '当前位置', value_range: [region], amap_instance: { configs: { webServiceKey: key } } }
  return openMapPicker({ elementConfig, formElements: { un: '', sv: place, rv: place?.address }, funcInfo: { canEdit: true } }, chosen)
}

/** Shows a place that belongs to no form, with its name and its address. */
export const showPlace = (title: string, place: MapPickupValue) =>
  openMapPicker(
    { title, elementConfig: {}, formElements: { un: '', sv: place, rv: place.address }, funcInfo: { canEdit: false } },
    () => {},
  )
