import type { GeoPoint } from '@/utils/map-service'

export type { GeoPoint }

export interface MapMarker<Data = unknown> extends GeoPoint {
  id: string | number
  /** The data for the slot `marker`, which is rendered again only for another object, not when the marker moves. */
  data?: Data
  /** The user can drag it. */
  movable?: boolean
  /** Never grouped with others, however close they are. */
  alone?: boolean
}

export interface MapLine {
  points: GeoPoint[]
  color: string
  /** In px. */
  width?: number
  /** Adds a dashed white line along the middle, as on a road. */
  isRoad?: boolean
}

/** The methods of the map for other components. */
export interface MapView {
  moveTo(to: GeoPoint, zoom?: number): void
  /** Shows all these places, at most at the zoom `maxZoom`. `above` and `below`: px that other content covers. */
  fit(places: GeoPoint[], room?: { maxZoom?: number; above?: number; below?: number }): void
}

/** The map's state after a movement, and what has caused it. */
export interface MapMove {
  center: GeoPoint
  zoom: number
  by: 'drag' | 'zoom' | 'app'
}
