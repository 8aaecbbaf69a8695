/*
 * Holds the filter of the device list, turns it into query parameters, and formats distance and
 * oil level for display. An empty text means that a criterion is not set.
 */
import type { WasteOilDevice } from '@/http/groups/wasteOil'

export interface DeviceFilter {
  distanceSort: 'ASC' | 'DESC' | ''
  weightStart: string
  weightEnd: string
  regionId: string
  /** Percent, without the sign. */
  oilNumStart: string
  oilNumEnd: string
  filterWeightType: 'percent' | 'kilos'
  followDefault?: string[]
}
export const newFilter = (): DeviceFilter => ({
  distanceSort: 'ASC',
  weightStart: '',
  weightEnd: '',
  regionId: '',
  oilNumStart: '',
  oilNumEnd: '',
  filterWeightType: 'percent',
  followDefault: ['DEFAULT'],
})

/** Whether the filter excludes more than a new one. */
export const isNarrowed = ({ weightStart, weightEnd, regionId, oilNumStart, oilNumEnd, followDefault }: DeviceFilter): boolean =>
  [weightStart, weightEnd, regionId, oilNumStart, oilNumEnd].some(Boolean) || String(followDefault) !== String(newFilter().followDefault)

/** In the server's format. */
export function toQuery({ followDefault, ...filter }: Partial<DeviceFilter>): Record<string, string> {
  // One choice is sent as itself, two as `ALL`, and an empty list as an empty text. Without the
  // field, the parameter is left out.
  const follows = followDefault && { followDefault: followDefault.length === 2 ? 'ALL' : followDefault.join(',') }
  return { ...filter, ...follows }
}

/** Some servers send the distance as a text. */
export function distanceText(distance: number | string = 0): string {
  const metres = Number(distance)
  // 1530 becomes "1.53km", 85 becomes "85.00m".
  return metres >= 1000 ? `${(metres / 1000).toFixed(2)}km` : `${metres.toFixed(2)}m`
}
/**
 * Turns a ratio into percent. Rounding removes floating-point residue: 0.07 * 100 is
 * 7.000000000000001, shown as 7.
 */
export const oilLevelOf = ({ oilRatio = 0 }: Pick<WasteOilDevice, 'oilRatio'>): number => Number((oilRatio * 100).toFixed(2))
