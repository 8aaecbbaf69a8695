import { dEnv } from '@/edition'
import { mayLocate } from '@/shell/device'
import { isLocationRefused, locate, type Position } from '@/shell/location'

/** The position of the device; `city` is missing if the map service finds none. */
export interface DeviceLocation extends Position {
  city?: string
}

/**
 * Gives up after 5 seconds, as the system's permission dialog may stay open. Respects an earlier refusal, unless the user requests the
 * position (`isUserRequest`).
 */
export async function locateDevice(isUserRequest = true): Promise<DeviceLocation> {
  if (!isUserRequest && isLocationRefused() && !(await mayLocate())) throw new Error('refused lately')
  const timeout = new Promise<undefined>((done) => setTimeout(done, 5000))
  const position = await Promise.race([locate(), timeout])
  if (!position) throw new Error('no position in time')
  const { cityAt } = await import('@/utils/map-service')
  const city = await Promise.race([cityAt(position, dEnv.appKey_h5 ?? '').catch(() => undefined), timeout])
  return { ...position, city }
}

/** The position in the format that the market stores and sends. */
export const toLatLng = ({ latitude, longitude }: Position) => ({ lat: latitude.toFixed(6), lng: longitude.toFixed(6) })
