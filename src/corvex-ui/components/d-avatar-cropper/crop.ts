export interface Size {
  width: number
  height: number
}

/** Position of the picture's centre relative to the frame's, and screen pixels per picture pixel. */
export interface Placement {
  x: number
  y: number
  scale: number
}

const maxZoom = 8

/** The nearest placement in which the picture fills the square frame. */
export function clampPlacement({ width, height }: Size, side: number, { x, y, scale }: Placement): Placement {
  const minScale = side / Math.min(width, height)
  const clampedScale = Math.min(Math.max(scale, minScale), minScale * maxZoom)
  const clampOffset = (offset: number, length: number) => {
    const maxOffset = (length * clampedScale - side) / 2
    return Math.min(Math.max(offset, -maxOffset), maxOffset)
  }
  return { x: clampOffset(x, width), y: clampOffset(y, height), scale: clampedScale }
}

/** Zooms around the point `at`. */
export const zoom = ({ x, y, scale }: Placement, factor: number, at: { x: number; y: number }): Placement => ({
  x: at.x + (x - at.x) * factor,
  y: at.y + (y - at.y) * factor,
  scale: scale * factor,
})

/** The part of the picture inside the frame, in picture pixels. */
export function cutOut({ width, height }: Size, side: number, { x, y, scale }: Placement): { x: number; y: number; side: number } {
  const cutSide = side / scale
  return { x: width / 2 - x / scale - cutSide / 2, y: height / 2 - y / scale - cutSide / 2, side: cutSide }
}
