import type { ShellFailure } from './network'
import { storage } from './storage'
import { isNative } from './system'

export interface Position {
  latitude: number
  longitude: number
}

const radians = Math.PI / 180

/** Converts satellite coordinates to those of Chinese maps, which differ slightly. */
export function toMapCoordinates({ latitude, longitude }: Position): Position {
  if (longitude < 72.004 || longitude > 137.8347 || latitude < 0.8293 || latitude > 55.8271) return { latitude, longitude }
  const [x, y] = [longitude - 105, latitude - 35]
  const wave = (value: number, ...parts: [size: number, length: number][]) =>
    parts.reduce((sum, [size, length]) => sum + (size * Math.sin((value * Math.PI) / length) * 2) / 3, 0)
  const fine = wave(x, [20, 1 / 6], [20, 1 / 2])
  const root = Math.sqrt(Math.abs(x))
  const north = -100 + 2 * x + 3 * y + 0.2 * y * y + 0.1 * x * y + 0.2 * root + fine + wave(y, [20, 1], [40, 3], [160, 12], [320, 30])
  const east = 300 + x + 2 * y + 0.1 * x * x + 0.1 * x * y + 0.1 * root + fine + wave(x, [20, 1], [40, 3], [150, 12], [300, 30])
  const [axis, flattening] = [6378245, 0.006693421622965943]
  const bend = 1 - flattening * Math.sin(latitude * radians) ** 2
  return {
    latitude: latitude + north / (((axis * (1 - flattening)) / bend ** 1.5) * radians),
    longitude: longitude + east / ((axis / Math.sqrt(bend)) * Math.cos(latitude * radians) * radians),
  }
}

/** The messages by the browser's error codes; they say what the user can do. */
const failureTexts = ['定位失败', '获取定位权限失败', '定位服务没有开启', '定位超时，请稍后重试'] as const
const options = { enableHighAccuracy: true, timeout: 10_000 }

function requestPosition(maximumAge = 0): Promise<Position> {
  return new Promise((resolve, reject) => {
    if (!navigator.geolocation) return reject({ errMsg: failureTexts[2] } satisfies ShellFailure)
    const fail = (code: number) => reject({ errMsg: failureTexts[code as 1] ?? failureTexts[0] } satisfies ShellFailure)
    // The browser's time-out starts only after the user has answered the permission prompt, which may never happen.
    setTimeout(() => fail(3), options.timeout)
    navigator.geolocation.getCurrentPosition(
      ({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }),
      ({ code, PERMISSION_DENIED }) => {
        // A browser remembers the refusal itself.
        if (isNative && code === PERMISSION_DENIED) storage.set('locationRefused', Date.now())
        fail(code)
      },
      { ...options, maximumAge },
    )
  })
}

/**
 * The position in map coordinates, up to `maximumAge` milliseconds old; rejects with `errMsg` if it is unknown or the user doesn't allow it.
 */
export const locate = (maximumAge?: number): Promise<Position> => requestPosition(maximumAge).then(toMapCoordinates)

/** The position in satellite coordinates (WGS-84), for requests that measure distances; up to 30 seconds old. */
export const locateBySatellite = (): Promise<Position> => requestPosition(30_000)

/** For two days after a refusal, the market doesn't ask automatically. */
export const isLocationRefused = (): boolean => Date.now() - (storage.get<number>('locationRefused') ?? 0) < 48 * 3_600_000

/** Calls `listener` with each new position; the returned function stops it. */
export function watchLocation(listener: (position: Position) => void): () => void {
  const watchId = navigator.geolocation?.watchPosition(
    ({ coords }) => listener(toMapCoordinates(coords)),
    () => {},
    options,
  )
  return () => navigator.geolocation?.clearWatch(watchId)
}

/** Whether the app may read the position; "prompt": the user hasn't decided yet, or it is unknown. */
export async function getLocationPermission(): Promise<PermissionState> {
  // Android's web view can't query permissions.
  const permission = await navigator.permissions?.query({ name: 'geolocation' }).catch(() => undefined)
  return permission?.state ?? 'prompt'
}
