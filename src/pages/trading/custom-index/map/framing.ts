import type { GeoPoint } from '@/components/kolt-map/types'
import type { ServiceEnterprise } from '@/http/groups/trading'

/** What the map shall show now: some places, or the surroundings of one. */
export type View = { places: GeoPoint[]; largest?: number } | { at: GeoPoint; zoom: number }

export interface Drawing {
  rows: ServiceEnterprise[]
  isFirst?: boolean
  /** Those that the first view is about, when more are drawn. */
  framed?: ServiceEnterprise[]
  selected?: ServiceEnterprise
  /** Kilometres, as the search panel tells them. */
  distance: string
  /** The region in which nothing was found. */
  region?: GeoPoint
  /** Where the user is. */
  home: GeoPoint
}

const regionZoom = 11
const zoomFor: Record<string, number> = { 5: 14, 10: 12, 20: 10, 50: 8 }

export function viewOf({ rows, isFirst, framed = rows, selected, distance, region, home }: Drawing): View {
  const zoom = isFirst ? regionZoom : zoomFor[distance]
  if (!framed.length && region) return { at: region, zoom: regionZoom }
  if (!rows.length && zoom && !isFirst) return { at: home, zoom }
  return selected ? { places: [selected], largest: regionZoom } : { places: framed, largest: zoom }
}
