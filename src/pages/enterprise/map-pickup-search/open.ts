import { definePageApi } from '@/shell/page-api'
import type { MapPickupValue } from '@/utils/map-service'
import type { MapField } from '../map-pickup/open'

export const placeSearchPage = definePageApi<MapField, { confirm: MapPickupValue }>(
  '/pages/enterprise/map-pickup-search/index',
  'acceptDataFromOpenerPage',
)

/** Lets the user select the place of a map field from a list. */
export const searchPlace = (field: MapField, onChoose: (place: MapPickupValue) => void) =>
  placeSearchPage.open(field, { confirm: onChoose })
