export interface Position {
  latitude: number
  longitude: number
}

const radians = Math.PI / 180

/** The maps of the country count a little beside the satellites. */
export function asOnMaps({ latitude, longitude }: Position): Position {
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

/** Where the device is, as maps count; rejects when it does not know or the user does not allow it. */
export function locate(): Promise<Position> {
  return new Promise((found, reject) => {
    const options = { enableHighAccuracy: true, timeout: 10_000 }
    navigator.geolocation.getCurrentPosition(({ coords }) => found(asOnMaps(coords)), reject, options)
  })
}
