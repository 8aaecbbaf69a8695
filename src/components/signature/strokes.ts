import SignaturePad, { type PointGroup } from 'signature_pad'

type Strokes = PointGroup[]
type Place = { x: number; y: number }

const placed = (strokes: Strokes, place: (point: Place) => Place): Strokes =>
  strokes.map((stroke) => ({ ...stroke, points: stroke.points.map((point) => ({ ...point, ...place(point) })) }))

function boundsOf(strokes: Strokes) {
  const points = strokes.flatMap((stroke) => stroke.points)
  const [xs, ys] = [points.map(({ x }) => x), points.map(({ y }) => y)]
  const [left, top] = [Math.min(...xs), Math.min(...ys)]
  return { left, top, width: Math.max(...xs) - left, height: Math.max(...ys) - top }
}

/** Rotates by 90°: to the left, a line from top to bottom becomes one from left to right. */
const turned = (strokes: Strokes, to: 'left' | 'right'): Strokes =>
  placed(strokes, ({ x, y }) => (to === 'left' ? { x: y, y: -x } : { x: -y, y: x }))

const margin = 12

/** Rotates the strokes with their area, centred in the new one, and smaller if necessary. */
export function turnedInto(area: { width: number; height: number }, strokes: Strokes): Strokes {
  const lying = turned(strokes, area.width > area.height ? 'left' : 'right')
  const { left, top, width, height } = boundsOf(lying)
  const scale = Math.min(1, (area.width - 2 * margin) / width, (area.height - 2 * margin) / height)
  return placed(lying, ({ x, y }) => ({
    x: (x - left - width / 2) * scale + area.width / 2,
    y: (y - top - height / 2) * scale + area.height / 2,
  }))
}

/** All strokes as an upright picture. */
export async function pictureOf(strokes: Strokes, isUpright: boolean): Promise<File> {
  const upright = isUpright ? strokes : turned(strokes, 'left')
  const { left, top, width, height } = boundsOf(upright)
  const ratio = Math.max(devicePixelRatio, 2)
  const canvas = Object.assign(document.createElement('canvas'), {
    width: (width + 2 * margin) * ratio,
    height: (height + 2 * margin) * ratio,
  })
  canvas.getContext('2d')!.scale(ratio, ratio)
  const pad = new SignaturePad(canvas)
  pad.fromData(placed(upright, ({ x, y }) => ({ x: x - left + margin, y: y - top + margin })))
  pad.off()
  const blob = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  return new File([blob!], 'signature.png', { type: 'image/png' })
}
