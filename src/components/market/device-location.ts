import { dEnv } from '@/edition'
import { mayLocate } from '@/shell/device'
import { isLocationRefused, locate, type Position } from '@/shell/location'

/** Where the device is; the name of the city is missing where the map service knows none. */
export interface DeviceLocation extends Position {
  city?: string
}

/** Gives up after 5 seconds: a question that the system puts to the user may stand for ever. Unasked, it heeds an earlier refusal. */
export async function locateDevice(isAsked = true): Promise<DeviceLocation> {
  if (!isAsked && isLocationRefused() && !(await mayLocate())) throw new Error('refused lately')
  const late = new Promise<undefined>((done) => setTimeout(done, 5000))
  const position = await Promise.race([locate(), late])
  if (!position) throw new Error('no position in time')
  const { cityAt } = await import('@/utils/map-service')
  const city = await Promise.race([cityAt(position, dEnv.appKey_h5 ?? '').catch(() => undefined), late])
  return { ...position, city }
}

/** As the market keeps it, and asks with it. */
export const toLatLng = ({ latitude, longitude }: Position) => ({ lat: latitude.toFixed(6), lng: longitude.toFixed(6) })
