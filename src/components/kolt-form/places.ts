import { parseJson } from './formUtils'
import type { ElementConfig } from './types'
import { wholeCountry } from '@/utils/map.utils'
import type { MapPickupValue } from '@/utils/map-service'

export const hasPlace = (place?: MapPickupValue | null): place is MapPickupValue => Boolean(Number(place?.lat) || Number(place?.lng))

/** The area in which the form accepts places; by default the whole country. */
export const rangeOf = ({ value_range: range }: ElementConfig): { key: string; value: string } =>
  (Array.isArray(range) && range.at(-1)) || { key: wholeCountry, value: '中华人民共和国' }

export const mapKeyOf = ({ amap_instance: instance }: ElementConfig): string => instance?.configs?.webServiceKey ?? ''

/** Shown as the address while there is no place. */
export const locating = '正在定位...'
export const notLocated = '定位失败'
export const outOfRange = '您的位置不在地图当前设置的范围内！'

/** The stored value of a map field, which some responses contain as text. */
export const parsePlace = (sv: unknown): MapPickupValue | undefined => parseJson<MapPickupValue | undefined>(sv, undefined) || undefined

export const isSamePlace = (a?: MapPickupValue, b?: MapPickupValue): boolean =>
  (['lat', 'lng', 'name', 'address'] as const).every((part) => (a?.[part] || '') === (b?.[part] || ''))
