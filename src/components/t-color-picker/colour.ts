/**
 * Converts colours between RGB and HSV and writes them as CSS, with alpha passed through
 * unchanged. The red, green and blue channels run from 0 to 255.
 */
export interface Rgba {
  r: number
  g: number
  b: number
  /** 0 to 1. */
  a: number
}

/** Hue in degrees; the others from 0 to 1. */
export interface Hsva {
  h: number
  s: number
  v: number
  a: number
}

export function toHsva({ r, g, b, a }: Rgba): Hsva {
  const v = Math.max(r, g, b)
  const range = v - Math.min(r, g, b)
  // Pure blue gives sector 4, so 240 degrees; sectors between magenta and red are negative until
  // wrapped.
  const sector = !range ? 0 : v === r ? (g - b) / range : v === g ? 2 + (b - r) / range : 4 + (r - g) / range
  return { h: (sector * 60 + 360) % 360, s: v && range / v, v: v / 255, a }
}

export function toRgba({ h, s, v, a }: Hsva): Rgba {
  const part = (n: number) => {
    const k = (n + h / 60) % 6
    return Math.round(255 * (v - v * s * Math.max(0, Math.min(k, 4 - k, 1))))
  }
  return { r: part(5), g: part(3), b: part(1), a }
}

export const cssOf = ({ r, g, b, a }: Rgba): string => `rgba(${r}, ${g}, ${b}, ${a})`
