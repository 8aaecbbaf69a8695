/*
 * Answers map requests from the generated street grid: tiles, addresses, place search, borders and
 * routes. Points travel as "longitude,latitude" text and are converted by pointOf and textOf at
 * the edges. Routes come from planRoute, which returns legs with points and numbers; routeOf turns
 * them into the text format of the service, while the simulated phone uses the points directly.
 * Nothing is stored between requests.
 */
import { Hono } from 'hono'
import { drawMap } from './map-pictures'
import {
  addressAt,
  allPois,
  metresBetween,
  cityAt,
  cityList,
  columnAt,
  crossing,
  latOf,
  lngOf,
  nameOf,
  nearestStreet,
  poisAround,
  rankOf,
  rowAt,
  type Poi,
  type Point,
  type Street,
} from './streets'

/** Replaces the external map service, which has no login and no envelope, and sends numbers as text. */
export const mapService = new Hono()

const pointOf = (text = ''): Point => text.split(',').map(Number) as Point
const textOf = ([lng, lat]: Point) => `${lng.toFixed(6)},${lat.toFixed(6)}`

mapService.get('/pictures/:z/:x/:y', (c) => {
  const { z, x, y } = c.req.param()
  const headers = { 'content-type': 'image/svg+xml', 'cache-control': 'max-age=86400' }
  // Here parseInt lets y carry a file ending, such as "12.svg", while z and x must be plain
  // numbers.
  return c.body(drawMap(Number(z), Number(x), parseInt(y)), 200, headers)
})

/** The service only covers places within 100 km of a city. */
const isCovered = (at: Point) => metresBetween(cityAt(at).at, at) < 100_000

mapService.get('/v3/geocode/regeo', (c) => {
  const at = pointOf(c.req.query('location'))
  if (!isCovered(at)) return c.json({ status: '0', info: 'OUT_OF_SERVICE' })
  const { province, name, adcode } = cityAt(at)
  const street = addressAt(at)
  // A city that is its own province would otherwise be named twice; its city field is then an
  // empty array.
  const formatted_address = `${province === name ? '' : province}${name}${street}`
  // Cuts from the character before the first digit, so "星湖街328号" becomes "星湖街道".
  const township = street.replace(/.?\d.*/, '街道')
  return c.json({
    status: '1',
    regeocode: { formatted_address, addressComponent: { adcode, province, city: province === name ? [] : name, township } },
  })
})

mapService.get('/v3/geocode/geo', (c) => {
  const address = c.req.query('address') ?? ''
  // Only the city is recognised, so any address within it leads to the city's own point.
  const city = address && cityList.find(({ name }) => address.includes(name))
  return c.json({ status: '1', geocodes: city ? [{ location: textOf(city.at) }] : [] })
})

/** Digits 1–2 name the province, 3–4 the city. */
const isInArea = (adcode: string, range: string) =>
  range === '100000' || (adcode.slice(0, 2) === range.slice(0, 2) && ['00', adcode.slice(2, 4)].includes(range.slice(2, 4)))

const pageOf = <T>(all: T[], page = '1', offset = '20') => {
  // Pages start at 1 and offset is the page size: page 2 of 20 covers entries 20 to 39. Beyond the
  // end the page is empty.
  const first = (Number(page) - 1) * Number(offset)
  return all.slice(first, first + Number(offset))
}

mapService.get('/v3/place/text', (c) => {
  const { keywords = '', city = '100000', page, offset } = c.req.query()
  const words = keywords.split(/\s+/).filter(Boolean)
  // The space before the name keeps a word from matching across the end of the address and the
  // start of the name.
  const containsWords = ({ name, address, cityname }: Poi) => words.every((word) => `${cityname}${address} ${name}`.includes(word))
  // Without words, every would accept all places, so an empty search is answered with none.
  const found = words.length ? allPois().filter((poi) => isInArea(poi.adcode, city) && containsWords(poi)) : []
  return c.json({ status: '1', count: String(found.length), pois: pageOf(found, page, offset) })
})

mapService.get('/v3/place/around', (c) => {
  const { location, page, offset } = c.req.query()
  const at = pointOf(location)
  const found = poisAround(at, 4)
    .map((poi) => ({ ...poi, distance: String(Math.round(metresBetween(at, pointOf(poi.location)))) }))
    .toSorted((a, b) => Number(a.distance) - Number(b.distance))
  return c.json({ status: '1', count: String(found.length), pois: pageOf(found, page, offset) })
})

/** The border of an area, searched outwards from a city. */
mapService.get('/v3/config/district', (c) => {
  const range = c.req.query('keywords') ?? ''
  // A range of 320000 takes in each city whose code begins with 32, while 320500 also requires the
  // 05.
  const citiesInArea = cityList.filter(({ adcode }) => isInArea(adcode, range))
  const city = citiesInArea.find(({ adcode }) => adcode === range) ?? citiesInArea[0]
  if (!city) return c.json({ status: '1', districts: [] })
  // One ray every 2 degrees; the last repeats the first and closes the ring.
  const edge = Array.from({ length: 181 }, (_, i): Point => {
    const [east, north] = [Math.cos((i * Math.PI) / 90), Math.sin((i * Math.PI) / 90)]
    let reach = 0
    // Walks outwards by 0.01 degrees until the nearest city belongs to another area. The limit of
    // 0.8 ends the walk where no other area follows.
    while (reach < 0.8 && isInArea(cityAt([city.at[0] + east * reach, city.at[1] + north * reach]).adcode, range)) reach += 0.01
    return [city.at[0] + east * reach, city.at[1] + north * reach]
  })
  return c.json({ status: '1', districts: [{ adcode: range, name: city.name, polyline: edge.map(textOf).join(';') }] })
})

/** A route along the start's street, a cross street (a larger one for long routes) and the destination's street. */
function planRoute(from: Point, to: Point) {
  // The multiple of 4 nearest to the middle: columns 10 and 25 give round(35 / 8) * 4 = 16.
  const nearestMainStreet = (from: number, to: number) => Math.round((from + to) / 8) * 4
  const rows = [nearestStreet(from, 'row').index, nearestStreet(to, 'row').index] as const
  const column = nearestStreet([(from[0] + to[0]) / 2, (from[1] + to[1]) / 2], 'column').index
  const middle = Math.abs(columnAt(to[0]) - columnAt(from[0])) > 8 ? nearestMainStreet(columnAt(from[0]), columnAt(to[0])) : column
  const legs: { street: Street; from: number; to: number }[] = [
    { street: { kind: 'row', index: rows[0] }, from: columnAt(from[0]), to: middle },
    { street: { kind: 'column', index: middle }, from: rows[0], to: rows[1] },
    { street: { kind: 'row', index: rows[1] }, from: middle, to: columnAt(to[0]) },
  ]
  // A leg without length disappears, for example the middle one when both ends lie on the same
  // row.
  const usedLegs = legs.filter((leg) => leg.from !== leg.to)
  // Start and destination are in the same block.
  if (!usedLegs.length) return [{ road: '', distance: metresBetween(from, to), action: '', points: [from, to], lights: 0 }]
  const last = usedLegs.length - 1
  return usedLegs.map(({ street, from: start, to: end }, i) => {
    const step = Math.sign(end - start)
    const points = Array.from({ length: Math.abs(end - start) + 1 }, (_, n) =>
      street.kind === 'row' ? crossing(start + n * step, street.index) : crossing(street.index, start + n * step),
    )
    // The route starts and ends at the doors, not at crossings.
    const pointOnStreet = (at: Point): Point =>
      street.kind === 'row' ? [at[0], latOf(street.index, at[0])] : [lngOf(street.index, at[1]), at[1]]
    // The first crossing may lie behind the start, so it gives way to the door and the point on
    // the street beside it. The end is treated likewise; with a single leg both replacements
    // apply.
    if (i === 0) points.splice(0, 1, from, pointOnStreet(from))
    if (i === last) points.splice(-1, 1, pointOnStreet(to), to)
    const next = usedLegs[i + 1]
    // Positive means right. East along a row and then north along a column gives -1 * 1 * 1 = -1,
    // a left turn. The last leg has no next one and so no action.
    const turn = next && (street.kind === 'row' ? -1 : 1) * step * Math.sign(next.to - next.from)
    const distance = points.slice(1).reduce((sum, point, n) => sum + metresBetween(points[n]!, point), 0)
    return {
      // The service has no names for lanes.
      road: rankOf(street) === 1 ? '' : nameOf(street),
      distance,
      action: turn ? (turn > 0 ? '右转' : '左转') : '',
      points,
      lights: Math.floor(Math.abs(end - start) / 2),
    }
  })
}

/** A route with distance, duration and turns, in the format of the map service. */
export function routeOf(origin: string, destination: string) {
  const steps = planRoute(pointOf(origin), pointOf(destination))
  const distance = steps.reduce((sum, step) => sum + step.distance, 0)
  const lights = steps.reduce((sum, step) => sum + step.lights, 0)
  // The service sends numbers as text and an empty array for a missing name or action. A route of
  // 5,500 m with 4 lights gets the duration 500 + 60 = 560.
  const path = {
    distance: String(Math.round(distance)),
    duration: String(Math.round(distance / 11 + lights * 15)),
    traffic_lights: String(lights),
    steps: steps.map(({ road, distance, action, points }) => ({
      road: road || [],
      distance: String(Math.round(distance)),
      action: action || [],
      polyline: points.map(textOf).join(';'),
    })),
  }
  return { origin, destination, paths: [path] }
}

mapService.get('/v3/direction/driving', (c) => {
  const { origin = '', destination = '' } = c.req.query()
  if (![origin, destination].every((at) => isCovered(pointOf(at)))) return c.json({ status: '0', info: 'OUT_OF_SERVICE' })
  return c.json({ status: '1', count: '1', route: routeOf(origin, destination) })
})

/** A phone that drives through the sample city in a loop of ten minutes. */
mapService.get('/phone', (c) => {
  const [start, end]: [Point, Point] = [crossing(columnAt(120.64), rowAt(31.31)), crossing(columnAt(120.73), rowAt(31.29))]
  // The way back ends where the way out began, so the loop closes without a jump.
  const points = [...planRoute(start, end), ...planRoute(end, start)].flatMap((step) => step.points)
  // The position follows from the clock alone, so simultaneous requests agree. Each pair of
  // neighbouring points takes the same time, whatever its length: halfway through 41 points,
  // progress is 20.
  const progress = ((Date.now() / 600_000) % 1) * (points.length - 1)
  const [at, next, fraction] = [points[Math.floor(progress)]!, points[Math.ceil(progress)]!, progress % 1]
  return c.json({ longitude: at[0] + (next[0] - at[0]) * fraction, latitude: at[1] + (next[1] - at[1]) * fraction })
})
/** From now on this browser tab uses the position of the driving phone. */
mapService.get('/drive', (c) => c.html("<script>sessionStorage.drives = 'yes'; location.replace('/')</script>"))
