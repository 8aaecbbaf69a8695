import { dEnv } from '@/edition'
import { locate, type Position } from '@/shell/location'
import { request, type ShellFailure } from '@/shell/network'

/** A point in degrees of GCJ-02, the coordinate system of Chinese maps. */
export interface GeoPoint {
  lat: number
  lng: number
}

/** Servers omit unknown coordinates, or only one of them, or send 0. */
export const hasCoordinates = ({ lat, lng }: Partial<GeoPoint>): boolean => Boolean(Number(lat) && Number(lng))

/** A place as map fields of forms store it. */
export interface MapPickupValue {
  address: string
  name: string
  lat: number | string
  lng: number | string
  /** How it was selected. */
  tip?: string
  /** The selected route from here, as JSON. */
  guide?: string
  areaCode?: string
}

/** The external map service uses no login and no envelope, and sends numbers as texts. */
async function ask<Answer>(path: string, query: object): Promise<Answer> {
  const { statusCode, data } = await request({ url: `${dEnv.MAP_URL}/v3/${path}`, data: query, timeout: 10_000 })
  if (statusCode !== 200) throw { errMsg: `request:fail ${statusCode}` } satisfies ShellFailure
  return data as Answer
}

const locationOf = ({ lng, lat }: { lng: number | string; lat: number | string }) => `${lng},${lat}`
export const parseGeoPoint = (location: string): GeoPoint => {
  const [lng = 0, lat = 0] = location.split(',').map(Number)
  return { lat, lng }
}

interface AddressResponse {
  status: string
  regeocode?: {
    formatted_address: string
    addressComponent: { adcode: string; province: string; city: string | []; district: string | []; township: string | [] }
  }
}

/**
 * The name of the city at a position. For a city directly below a province (90 in its area code), the service returns the name as
 * `district`; for a city that is a province itself, only as `province`.
 */
export async function cityAt({ latitude, longitude }: Position, key: string): Promise<string | undefined> {
  const { regeocode } = await ask<AddressResponse>('geocode/regeo', { key, location: `${longitude},${latitude}` })
  if (!regeocode) return undefined
  const { adcode, district, city, province } = regeocode.addressComponent
  return (String(adcode).slice(2, 4) === '90' && String(district)) || String(city) || province
}

/** The address of a position; `undefined` if the map service knows none. */
export async function addressAt(
  { latitude, longitude }: Position,
  key: string,
): Promise<{ address: string; areaCode: string } | undefined> {
  const { status, regeocode } = await ask<AddressResponse>('geocode/regeo', { key, location: `${longitude},${latitude}` })
  if (status !== '1' || !regeocode) return undefined
  // Without an address, the service sends an empty list.
  return { address: String(regeocode.formatted_address), areaCode: String(regeocode.addressComponent.adcode) }
}

export interface Neighbourhood {
  address: string
  township: string
  areaCode: string
}
/** The address and township of a position; `undefined` if the map service knows none. */
export async function neighbourhoodAt({ lat, lng }: GeoPoint, key: string): Promise<Neighbourhood | undefined> {
  const query = { output: 'JSON', location: locationOf({ lat, lng }), key, radius: 1000, extensions: 'all' }
  const { regeocode } = await ask<Partial<AddressResponse>>('geocode/regeo', query)
  if (!regeocode?.addressComponent) return undefined
  const { township, adcode } = regeocode.addressComponent
  return { address: String(regeocode.formatted_address), township: String(township), areaCode: String(adcode) }
}

/** The coordinates of an address; `undefined` if the map service doesn't know it. */
export async function findCoordinates(address: string, key: string): Promise<GeoPoint | undefined> {
  const { status, geocodes } = await ask<{ status: string; geocodes?: { location: string }[] }>('geocode/geo', { key, address })
  const found = status === '1' && geocodes?.[0]?.location
  return found ? parseGeoPoint(found) : undefined
}

/** The user's position with its address. Without an address, the coordinates are 0 too. */
export async function currentPlace(key: string): Promise<MapPickupValue> {
  const unknownPlace = { address: '', name: '', lat: 0, lng: 0, tip: '当前位置', guide: '', areaCode: '' }
  try {
    const position = await locate()
    const found = await addressAt(position, key)
    if (!found) return unknownPlace
    return { ...unknownPlace, ...found, name: found.address, lat: position.latitude, lng: position.longitude }
  } catch {
    return unknownPlace
  }
}

/** A place found by the map service. */
export interface Poi {
  name: string
  fullAddress: string
  /** "lng,lat" as sent by the service. */
  location: string
  /** In metres, if the service sends it. */
  distance?: number
}
interface PoiResponse {
  count?: string
  pois?: { name: string; location: string; pname: string; cityname: string; address: string | []; distance?: string | [] }[]
}
export interface PoiPage {
  pois: Poi[]
  count: number
}

const perPage = 20

async function fetchPois(path: string, query: object): Promise<PoiPage> {
  const { pois, count } = await ask<PoiResponse>(path, query)
  if (!pois) throw { errMsg: 'request:fail refused' } satisfies ShellFailure
  return {
    count: Number(count),
    pois: pois.map(({ name, location, pname, cityname, address, distance }) => ({
      name,
      location,
      fullAddress: `${pname === cityname ? '' : pname}${cityname}${address}`,
      ...(distance?.length && { distance: Number(distance) }),
    })),
  }
}

export interface Region {
  key: string
  /** Area code. */
  city: string
}
export const suggest = (keywords: string, region: Region) => fetchPois('place/text', { keywords, ...region, citylimit: true })
export const findPlaces = (keywords: string, region: Region, page: number) =>
  fetchPois('place/text', { keywords, ...region, citylimit: true, page, offset: perPage })
export const findAround = (center: MapPickupValue, key: string, page: number) =>
  fetchPois('place/around', { key, location: locationOf(center), page, offset: perPage })

/** A list of places, loaded page by page. Each search creates its own list, so that no late response is added to another one. */
export class PoiList {
  pois: Poi[] = []
  state: 'more' | 'loading' | 'end' | 'failed' = 'more'
  private page = 1

  constructor(private load: (page: number) => Promise<PoiPage>) {}

  /** After a failure, loads the same page again. */
  async next(): Promise<void> {
    if (this.state === 'loading' || this.state === 'end') return
    this.state = 'loading'
    try {
      const { pois, count } = await this.load(this.page)
      this.page++
      this.pois.push(...pois)
      this.state = count <= this.pois.length || pois.length < perPage ? 'end' : 'more'
    } catch {
      this.state = 'failed'
    }
  }
}

/** The border lines of an area. */
export async function boundaryOf({ key, city }: Region): Promise<GeoPoint[][]> {
  const query = { key, keywords: city, subdistrict: 0, extensions: 'all' }
  const { districts = [] } = await ask<{ districts?: { polyline?: string }[] }>('config/district', query)
  return districts[0]?.polyline?.split('|').map((ring) => ring.split(';').map(parseGeoPoint)) ?? []
}

export interface DrivingStep {
  /** Without a name, the service sends an empty list. */
  road: string | []
  distance: string
  action: string | []
  polyline: string
}
/** A route as sent by the service. */
export interface DrivingRoute {
  origin: string
  destination: string
  paths: { distance: string; duration: string; traffic_lights: string; steps: DrivingStep[] }[]
}

export async function drivingRoute(from: MapPickupValue, to: MapPickupValue, key: string): Promise<DrivingRoute | undefined> {
  const query = { key, origin: locationOf(from), destination: locationOf(to) }
  const { route } = await ask<{ route?: DrivingRoute }>('direction/driving', query)
  return route?.paths?.length ? route : undefined
}

/** In metres, along the earth's surface. */
export function getDistance(from: GeoPoint, to: GeoPoint): number {
  const radians = Math.PI / 180
  const [f, g, l] = [(from.lat + to.lat) / 2, (from.lat - to.lat) / 2, (from.lng - to.lng) / 2].map(
    (it) => Math.sin(it * radians) ** 2,
  ) as [number, number, number]
  const s = g * (1 - l) + (1 - f) * l
  const c = (1 - g) * (1 - l) + f * l
  if (!s) return 0
  const w = Math.atan(Math.sqrt(s / c))
  const r = Math.sqrt(s * c) / w
  const bend = ((3 * r - 1) / (2 * c)) * f * (1 - g) - ((3 * r + 1) / (2 * s)) * (1 - f) * g
  return Math.round(2 * w * 6378137 * (1 + bend / 298.257))
}
