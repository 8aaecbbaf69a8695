/*
 * Turns signature strokes by 90° to fit a rotated drawing area, and draws them into a PNG file.
 * Both exports rotate first and measure afterwards, because rotating moves points to negative
 * coordinates that the measured left and top then shift back. The strokes passed in stay
 * unchanged.
 */
import SignaturePad, { type PointGroup } from 'signature_pad'

type Strokes = PointGroup[]
type Point = { x: number; y: number }

const mapPoints = (strokes: Strokes, mapPoint: (point: Point) => Point): Strokes =>
  strokes.map((stroke) => ({ ...stroke, points: stroke.points.map((point) => ({ ...point, ...mapPoint(point) })) }))

/**
 * Needs at least one point, since the minimum of nothing is Infinity.
 */
function boundsOf(strokes: Strokes) {
  const points = strokes.flatMap((stroke) => stroke.points)
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)]
  const [left, top] = [Math.min(...xs), Math.min(...ys)]
  return { left, top, width: Math.max(...xs) - left, height: Math.max(...ys) - top }
}

/** Rotates by 90°: to the left, a line from top to bottom becomes one from left to right. */
const rotate = (strokes: Strokes, to: 'left' | 'right'): Strokes =>
  mapPoints(strokes, ({ x, y }) => (to === 'left' ? { x: y, y: -x } : { x: -y, y: x }))

const margin = 12

/** Rotates the strokes with their area, centred in the new one, and smaller if necessary. */
export function rotateInto(area: { width: number; height: number }, strokes: Strokes): Strokes {
  const rotated = rotate(strokes, area.width > area.height ? 'left' : 'right')
  const { left, top, width, height } = boundsOf(rotated)
  // Strokes 300 wide and 352 high in an area of 400 by 200 give min(1, 376 / 300, 176 / 352) =
  // 0.5. The 1 prevents enlarging, also for a straight line, whose zero width or height makes the
  // quotient infinite.
  const scale = Math.min(1, (area.width - 2 * margin) / width, (area.height - 2 * margin) / height)
  return mapPoints(rotated, ({ x, y }) => ({
    x: (x - left - width / 2) * scale + area.width / 2,
    y: (y - top - height / 2) * scale + area.height / 2,
  }))
}

/** All strokes as an upright picture. */
export async function pictureOf(strokes: Strokes, isUpright: boolean): Promise<File> {
  const upright = isUpright ? strokes : rotate(strokes, 'left')
  const { left, top, width, height } = boundsOf(upright)
  const ratio = Math.max(devicePixelRatio, 2)
  const canvas = Object.assign(document.createElement('canvas'), {
    width: (width + 2 * margin) * ratio,
    height: (height + 2 * margin) * ratio,
  })
  // Must follow the sizing, which resets a canvas's transform.
  canvas.getContext('2d')!.scale(ratio, ratio)
  const pad = new SignaturePad(canvas)
  pad.fromData(mapPoints(upright, ({ x, y }) => ({ x: x - left + margin, y: y - top + margin })))
  pad.off()
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  return new File([blob!], 'signature.png', { type: 'image/png' })
}
