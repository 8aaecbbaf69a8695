import type { GeoPoint } from '@/components/kolt-map/types'
import type { ServiceEnterprise } from '@/http/groups/trading'

/** What the map shows: several places, or the area around one. */
export type View = { places: GeoPoint[]; largest?: number } | { at: GeoPoint; zoom: number }

export interface ViewInput {
  rows: ServiceEnterprise[]
  isFirst?: boolean
  /** The factories to zoom to, if not all `rows`. */
  rowsToFit?: ServiceEnterprise[]
  selected?: ServiceEnterprise
  /** The search radius in km. */
  distance: string
  /** The searched region, if it has no factories. */
  region?: GeoPoint
  /** The user's location. */
  userLocation: GeoPoint
}

const regionZoom = 11
const zoomFor: Record<string, number> = { 5: 14, 10: 12, 20: 10, 50: 8 }

export function viewOf({ rows, isFirst, rowsToFit = rows, selected, distance, region, userLocation }: ViewInput): View {
  const zoom = isFirst ? regionZoom : zoomFor[distance]
  if (!rowsToFit.length && region) return { at: region, zoom: regionZoom }
  if (!rows.length && zoom && !isFirst) return { at: userLocation, zoom }
  return selected ? { places: [selected], largest: regionZoom } : { places: rowsToFit, largest: zoom }
}
