import { dEnv } from '@/edition'
import { locate, type Position } from '@/shell/location'
import { request } from '@/shell/network'

/** A place as the map fields of forms keep it. */
export interface MapPickupValue {
  address: string
  name: string
  lat: number
  lng: number
  /** How it was chosen. */
  tip: string
  guide: string
  areaCode: string
}

interface AddressAnswer {
  status: string
  regeocode: { formatted_address: string; addressComponent: { adcode: string } }
}

/** The address of a position; none where the map service knows none. */
export async function addressAt(
  { latitude, longitude }: Position,
  key: string,
): Promise<{ address: string; areaCode: string } | undefined> {
  const query = { key, location: `${longitude},${latitude}` }
  const { data } = await request({ url: `${dEnv.MAP_URL}/v3/geocode/regeo`, data: query, timeout: 10_000 })
  const { status, regeocode } = data as AddressAnswer
  return status === '1' ? { address: regeocode.formatted_address, areaCode: regeocode.addressComponent.adcode } : undefined
}

/** Where the user is; a place without an address has no coordinates either. */
export async function currentPlace(key: string): Promise<MapPickupValue> {
  const nowhere = { address: '', name: '', lat: 0, lng: 0, tip: '当前位置', guide: '', areaCode: '' }
  try {
    const position = await locate()
    const found = await addressAt(position, key)
    if (!found) return nowhere
    return { ...nowhere, ...found, name: found.address, lat: position.latitude, lng: position.longitude }
  } catch {
    return nowhere
  }
}
