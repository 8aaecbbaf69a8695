/*
 * Turns driving routes into what a map page shows: formatted distances and times, turn icons and
 * coloured lines. Routes come either from a stored field value through `storedRoutes` or from
 * requests in `planRoutes`; `linesOf` then draws the first path of each, so a route must have at
 * least one.
 */
import type { MapLine, GeoPoint } from '@/components/kolt-map/types'
import { drivingRoute, parseGeoPoint, type DrivingRoute, type MapPickupValue } from '@/utils/map-service'
import { parseJson } from '../formUtils'

/** A route from the field's place to a destination. */
export interface Route extends DrivingRoute {
  startMarkerName: string
  endMarkerName: string
  active: boolean
}

export const formatDistance = (metres: number | string): string =>
  Number(metres) >= 1000 ? `${(Number(metres) / 1000).toFixed(1)}公里` : `${metres}米`

export function formatTime(seconds: number | string): string {
  // Rounding to whole minutes comes before the split into hours, so 3599 seconds become 60 minutes
  // and "1小时 0分钟", never "60分钟".
  const minutes = Math.round(Number(seconds) / 60)
  return minutes >= 60 ? `${Math.floor(minutes / 60)}小时 ${minutes % 60}分钟` : `${minutes}分钟`
}

const turns: Record<string, string[]> = {
  'arrow-right-fill': ['右转', '向右前方行驶', '向右后方行驶', '靠右'],
  'arrow-left-circle-fill': ['左转', '向左前方行驶', '向左后方行驶', '左转调头', '靠左'],
}
/**
 * An empty array becomes an empty string, which matches no turn and so gets the straight arrow,
 * like any unlisted action.
 */
export const formatIcon = (action: string | []): string =>
  Object.keys(turns).find((icon) => turns[icon]!.includes(String(action))) ?? 'arrow-up-circle-fill'

export const storedRoutes = ({ guide }: Partial<MapPickupValue> = {}): Route[] => {
  const route = parseJson<Route | undefined>(guide, undefined)
  return route?.paths?.length ? [{ ...route, active: true }] : []
}

const pointsOf = ({ paths }: Route): GeoPoint[] => paths[0]!.steps.flatMap(({ polyline }) => polyline.split(';').map(parseGeoPoint))

/** The selected route is rendered above the others. */
export const linesOf = (routes: Route[]): MapLine[] =>
  routes
    .toSorted((a, b) => Number(a.active) - Number(b.active))
    .map((route) => ({ points: pointsOf(route), color: route.active ? '#3270FF' : '#B2B2B2', width: 7, isRoad: true }))

/**
 * Plans the routes to all destinations, the shortest first; returns none if the service refuses one. Makes one request after another, as
 * long as `isNewest` returns true.
 */
export async function planRoutes(
  start: MapPickupValue,
  ends: MapPickupValue[],
  key: string,
  isNewest: () => boolean,
  failed: (failure: unknown) => void,
): Promise<Route[]> {
  const routes: Route[] = []
  for (const end of ends) {
    if (!isNewest()) return []
    try {
      const route = await drivingRoute(start, end, key)
      if (!route) return []
      // No planned route is active yet, whereas a stored one is: the selection is left to the
      // caller.
      routes.push({ ...route, startMarkerName: start.name, endMarkerName: end.name, active: false })
    } catch (failure) {
      // An exception skips just this destination and the loop goes on, while an empty result above
      // discards all routes.
      if (isNewest()) failed(failure)
    }
  }
  const length = ({ paths }: Route) => Number(paths[0]!.distance)
  // Distances are compared as numbers: as text, "1200" would come before "900".
  return routes.sort((a, b) => length(a) - length(b))
}
