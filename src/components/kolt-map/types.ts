import type { GeoPoint } from '@/utils/map-service'

export type { GeoPoint }

export interface MapMarker<Data = unknown> extends GeoPoint {
  id: string | number
  /** What the slot `marker` draws; it is drawn anew when this is another one, not when the marker only moves. */
  data?: Data
  /** The user can put it somewhere else. */
  movable?: boolean
  /** It never hides among others, however close they are. */
  alone?: boolean
}

export interface MapLine {
  points: GeoPoint[]
  color: string
  /** In px. */
  width?: number
  /** A white, broken line along its middle, as roads have one. */
  isRoad?: boolean
}

/** What whoever has a map can ask of it. */
export interface MapView {
  moveTo(to: GeoPoint, zoom?: number): void
  /** Brings these places into view, no closer than the `largest` zoom. So many px `above` and `below` are covered by something else. */
  fit(places: GeoPoint[], room?: { largest?: number; above?: number; below?: number }): void
}

/** Where the map has come to rest. */
export interface MapMove {
  center: GeoPoint
  zoom: number
  by: 'drag' | 'zoom' | 'app'
}
