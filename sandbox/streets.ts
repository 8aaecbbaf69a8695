/*
 * Computes a made-up street map from formulas instead of storing one. A street is a kind and an
 * index, its curve follows from the index, and a hash of the indices picks names, places and
 * offsets, so the same spot gives the same answer each time. Addresses and places are built on
 * top: a point is matched to its nearest streets, and the city adds province and code.
 */
import { areaList } from '@vant/area-data'
import { cities } from './apps/customers'
import { companies } from './sample'

/** The sample map is one large city: slightly curved streets in rows and columns, some of them rivers. */
export type Point = [lng: number, lat: number]

const streetSpacing = { row: 0.0045, column: 0.005 }
/**
 * In degrees. Two neighbours can shift towards each other by at most 0.0018, less than the
 * spacing, so parallel streets never cross.
 */
const curvature = 0.0009

export const hash = (a: number, b = 0): number => {
  const mixed = Math.sin(a * 127.1 + b * 311.7) * 43758.5453
  return mixed - Math.floor(mixed)
}
const isMultiple = (index: number, steps: number, from = 0) => (((index - from) % steps) + steps) % steps === 0

export interface Street {
  kind: 'row' | 'column'
  index: number
}
export const latOf = (row: number, lng: number) => row * streetSpacing.row + curvature * Math.sin(lng * 125 + row * 0.7)
export const lngOf = (column: number, lat: number) => column * streetSpacing.column + curvature * Math.sin(lat * 125 + column * 0.9)
/**
 * Rows 14, 38, 62 and columns 17, 53, 89 and so on are rivers. None of these indices divides by 4,
 * so a street of rank 2 or more is never a river.
 */
export const isRiver = ({ kind, index }: Street) => (kind === 'row' ? isMultiple(index, 24, 14) : isMultiple(index, 36, 17))
/** 4: an expressway, 1: a lane. */
export const rankOf = ({ index }: Street) => (isMultiple(index, 48) ? 4 : isMultiple(index, 12) ? 3 : isMultiple(index, 4) ? 2 : 1)

const names =
  '人民路 星湖街 科技路 江南大道 新港路 振兴东路 建设路 文化路 解放路 团结路 和平路 创新路 长江路 太湖路 凤凰路 新华路 学府路 朝阳路'.split(
    ' ',
  )
export const nameOf = ({ kind, index }: Street) => {
  const name = names[Math.floor(hash(index, kind === 'row' ? 1 : 2) * names.length)]!
  return rankOf({ kind, index }) === 4 ? `${name.slice(0, 2)}高速` : name
}

/** The point where two streets meet. */
export function crossing(column: number, row: number): Point {
  let [lng, lat] = [column * streetSpacing.column, row * streetSpacing.row]
  // Each curve depends on the other coordinate, so the point is approached in rounds. Both new
  // values use the old pair, and a round cuts the error to about a ninth (0.0009 * 125 = 0.1125),
  // which leaves about 0.000001 degrees after three.
  for (let i = 0; i < 3; i++) [lng, lat] = [lngOf(column, lat), latOf(row, lng)]
  return [lng, lat]
}

export const rowAt = (lat: number) => Math.round(lat / streetSpacing.row)
export const columnAt = (lng: number) => Math.round(lng / streetSpacing.column)

export function nearestStreet([lng, lat]: Point, kind: Street['kind']): Street {
  const middle = kind === 'row' ? rowAt(lat) : columnAt(lng)
  const distanceTo = (index: number) => Math.abs(kind === 'row' ? latOf(index, lng) - lat : lngOf(index, lat) - lng)
  // Curves shift streets off their even spacing, so five indices around the middle are compared.
  // Rivers drop out; they are at least 24 apart, so at least four candidates remain.
  const [index = middle] = [middle - 2, middle - 1, middle, middle + 1, middle + 2]
    .filter((it) => !isRiver({ kind, index: it }))
    .toSorted((a, b) => distanceTo(a) - distanceTo(b))
  return { kind, index }
}

export function metresBetween([lng, lat]: Point, [toLng, toLat]: Point): number {
  const radians = Math.PI / 180
  return 6_371_000 * radians * Math.hypot(toLat - lat, (toLng - lng) * Math.cos(lat * radians))
}

export interface City {
  name: string
  province: string
  adcode: string
  at: Point
}
const areas = Object.entries({ ...areaList.county_list, ...areaList.city_list })
/**
 * The source holds latitude first, so the pair is turned round. Code 320500 leads to province
 * 320000; a city without a match gets an empty code and province.
 */
export const cityList = Object.entries(cities).map(([short, [lat, lng]]): City => {
  const [adcode = ''] = areas.find(([, name]) => name === `${short}市`) ?? []
  return { name: `${short}市`, province: areaList.province_list[`${adcode.slice(0, 2)}0000`] ?? '', adcode, at: [lng, lat] }
})
export const cityAt = (at: Point): City =>
  cityList.reduce((best, city) => (metresBetween(city.at, at) < metresBetween(best.at, at) ? city : best))

/** A place in the format of the map service. */
export interface Poi {
  name: string
  location: string
  pname: string
  cityname: string
  adcode: string
  address: string
}

const kinds = '便利店 停车场 地铁站 小学 社区医院 加油站 物流园 公园 商务中心 农贸市场 酒店 银行 汽修厂 派出所 仓库 充电站'.split(' ')
const text = (value: number) => value.toFixed(6)
const poi = (name: string, [lng, lat]: Point, address: string, city = cityAt([lng, lat])): Poi => ({
  name,
  location: `${text(lng)},${text(lat)}`,
  pname: city.province,
  cityname: city.name,
  adcode: city.adcode,
  address,
})
export const addressAt = (at: Point): string => {
  const row = nearestStreet(at, 'row')
  const column = nearestStreet(at, 'column')
  const isRow = Math.abs(latOf(row.index, at[0]) - at[1]) < Math.abs(lngOf(column.index, at[1]) - at[0])
  // One house number per 0.00005 degrees along the street, from 1 to 900: longitude 120.67512
  // gives 2413502, remainder 602, number 603.
  return `${nameOf(isRow ? row : column)}${(Math.floor((isRow ? at[0] : at[1]) * 20_000) % 900) + 1}号`
}

/** The place at the corner of a block. */
export function poiOf(column: number, row: number, city?: City): Poi {
  const [lng, lat] = crossing(column, row)
  const at: Point = [lng + 0.0004 + hash(column, row) * 0.001, lat + 0.0004]
  const street = nameOf(nearestStreet(at, 'row'))
  return poi(`${street}${kinds[Math.floor(hash(row, column) * kinds.length)]}`, at, addressAt(at), city)
}

export function poisAround([lng, lat]: Point, blocks: number, city?: City): Poi[] {
  const [column, row] = [columnAt(lng), rowAt(lat)]
  const steps = Array.from({ length: 2 * blocks + 1 }, (_, i) => i - blocks)
  // Gives (2 * blocks + 1) squared places, 361 for the 9 blocks that allPois asks for.
  return steps.flatMap((down) => steps.map((right) => poiOf(column + right, row + down, city)))
}

/** All places that a search finds: the sample enterprises, and the places around each city centre. */
let cachedPois: Poi[] | undefined
export const allPois = (): Poi[] =>
  (cachedPois ??= [
    ...companies.flatMap((name, i): Poi[] => {
      const city = cityList.find((it) => it.name.startsWith(name.slice(0, 2)))
      // A company whose first two characters match no city is left out.
      if (!city) return []
      const at: Point = [city.at[0] + 0.003 + hash(i) / 30, city.at[1] + 0.002 + hash(i, 9) / 30]
      return [poi(name, at, addressAt(at), city)]
    }),
    ...cityList.flatMap((city) => poisAround(city.at, 9, city)),
  ])
