import { pages } from '@/shell/pages'
import type { MapPickupValue } from '@/utils/map-service'
import type { MapField } from '../map-pickup/open'

/** Lets the user choose the place of a map field from a list. */
export async function searchPlace(field: MapField, chosen: (place: MapPickupValue) => void): Promise<void> {
  const page = await pages.open('/pages/enterprise/map-pickup-search/index')
  page.on('confirm', (place) => chosen(place as MapPickupValue))
  page.emit('acceptDataFromOpenerPage', field)
}
