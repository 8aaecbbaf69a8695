import type { GeoPoint } from '@/components/kolt-map/types'
import type { ServiceEnterprise } from '@/http/groups/trading'

/** What the map shall show now: some places, or the surroundings of one. */
export type View = { places: GeoPoint[]; largest?: number } | { at: GeoPoint; zoom: number }

export interface ViewInput {
  rows: ServiceEnterprise[]
  isFirst?: boolean
  /** Those that the first view is about, when more are drawn. */
  rowsToFit?: ServiceEnterprise[]
  selected?: ServiceEnterprise
  /** Kilometres, as the search panel tells them. */
  distance: string
  /** The region in which nothing was found. */
  region?: GeoPoint
  /** Where the user is. */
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
