/** "#3270ff" or "#36f" as red, green and blue. */
export function hexToRgb(hex: string): [number, number, number] {
  const short = hex.replace('#', '')
  const digits = short.length === 3 ? [...short].map((digit) => digit + digit).join('') : short
  const colour = parseInt(digits, 16)
  return [(colour >> 16) & 255, (colour >> 8) & 255, colour & 255]
}

const toHex = (parts: number[]) => `#${parts.map((part) => Math.round(part).toString(16).padStart(2, '0')).join('')}`

/** "rgb(50,112,255)" as "#3270ff". */
export const rgbToHex = (rgb: string): string => toHex((rgb.match(/[\d.]+/g) ?? []).slice(0, 3).map(Number))

export const colorToRgba = (hex: string, opacity = 0.3): string => `rgba(${hexToRgb(hex).join(',')},${opacity})`

/** Evenly spaced colours from `start` to `end`, both included. */
export function colorGradient(start: string, end: string, steps = 10): string[] {
  const [from, to] = [hexToRgb(start), hexToRgb(end)]
  return Array.from({ length: steps }, (_, i) => toHex(from.map((part, n) => part + ((to[n]! - part) * i) / Math.max(1, steps - 1))))
}
