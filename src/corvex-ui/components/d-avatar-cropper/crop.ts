export interface Size {
  width: number
  height: number
}

/** Where a picture lies: its centre as seen from the frame's centre, and screen pixels for each of its own. */
export interface Placement {
  x: number
  y: number
  scale: number
}

const maxZoom = 8

/** The nearest placement in which the picture fills the square frame. */
export function clampPlacement({ width, height }: Size, side: number, { x, y, scale }: Placement): Placement {
  const least = side / Math.min(width, height)
  const clampedScale = Math.min(Math.max(scale, least), least * maxZoom)
  const clampOffset = (offset: number, length: number) => {
    const room = (length * clampedScale - side) / 2
    return Math.min(Math.max(offset, -room), room)
  }
  return { x: clampOffset(x, width), y: clampOffset(y, height), scale: clampedScale }
}

/** Grows the picture around a point, which stays where it is. */
export const zoom = ({ x, y, scale }: Placement, by: number, at: { x: number; y: number }): Placement => ({
  x: at.x + (x - at.x) * by,
  y: at.y + (y - at.y) * by,
  scale: scale * by,
})

/** The square of the picture's own pixels that lies in the frame. */
export function cutOut({ width, height }: Size, side: number, { x, y, scale }: Placement): { x: number; y: number; side: number } {
  const cut = side / scale
  return { x: width / 2 - x / scale - cut / 2, y: height / 2 - y / scale - cut / 2, side: cut }
}
