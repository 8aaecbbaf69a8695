/*
 * Draws one map tile as SVG text from the street grid, which consists of numbered columns and
 * rows. It first finds the columns and rows that touch the tile, then builds blocks, streets and
 * labels, and finally stacks them in that order. Positions are computed in degrees and converted
 * by toPixels, so neighbouring tiles, which compute the same streets, fit together at their edges.
 */
import { cityList, columnAt, crossing, hash, isRiver, latOf, lngOf, nameOf, poiOf, rankOf, rowAt, type Point, type Street } from './streets'

const size = 256
const streetStyles = {
  river: ['#a9cdea', '#a9cdea', 9],
  1: ['#e2e4e1', '#ffffff', 3],
  2: ['#d8d9cf', '#ffffff', 6],
  3: ['#e6cf87', '#fdf0bd', 7],
  4: ['#e0a75c', '#fbd08f', 8],
} as const

/** A map tile of the sample city, 256 px wide, with the usual tile coordinates. */
export function drawMap(zoom: number, x: number, y: number): string {
  // The width of the whole world in pixels at this zoom: 256 * 16384 = 4,194,304 at zoom 14.
  const world = size * 2 ** zoom
  const lngAt = (px: number) => ((x * size + px) / world) * 360 - 180
  // The inverse of the Mercator formula in toPixels; change both together or streets leave their
  // places.
  const latAt = (px: number) => (Math.atan(Math.sinh(Math.PI * (1 - (2 * (y * size + px)) / world))) * 180) / Math.PI
  const toPixels = ([lng, lat]: Point) => {
    const sine = Math.sin((lat * Math.PI) / 180)
    const px = ((lng + 180) / 360) * world - x * size
    const py = (0.5 - Math.log((1 + sine) / (1 - sine)) / (4 * Math.PI)) * world - y * size
    return `${px.toFixed(1)} ${py.toFixed(1)}`
  }
  /** At low zoom levels only the larger streets are drawn. */
  const block = (0.0045 * world) / 360
  // The first step that leaves enough pixels between streets. At zoom 14 a block is about 52 px,
  // so each street is drawn; at zoom 13 it is 26 px, so every fourth one is.
  const streetStep = [1, 4, 12, 48, 192, 768].find((steps) => steps * block >= (zoom < 10 ? 90 : 34)) ?? 768
  // Streets and labels just outside the tile are drawn too, so that a name crossing the edge is
  // continued in the next tile.
  const margin = 110
  const streetsBetween = (first: number, last: number, kind: Street['kind']): Street[] => {
    // Starting at a multiple of the step makes all tiles choose the same streets: from 10 to 21
    // with step 4 gives 8, 12, 16, 20, 24.
    const from = Math.floor(first / streetStep) * streetStep
    const largerStreets = Array.from({ length: Math.max(0, Math.ceil((last - from) / streetStep) + 1) }, (_, i) => ({
      kind,
      index: from + i * streetStep,
    }))
    // Rivers need not lie on a multiple of the step, so at step 4 they are searched for one by
    // one.
    const rivers =
      streetStep > 1 && streetStep < 12
        ? Array.from({ length: last - first + 1 }, (_, i) => ({ kind, index: first + i })).filter(isRiver)
        : []
    return [...largerStreets, ...rivers]
  }
  const columns = [columnAt(lngAt(-margin)) - 1, columnAt(lngAt(size + margin)) + 1] as const
  // Latitude falls as y grows, so the lowest row comes from the bottom edge.
  const rows = [rowAt(latAt(size + margin)) - 1, rowAt(latAt(-margin)) + 1] as const
  const streets = zoom < 8 ? [] : [...streetsBetween(...columns, 'column'), ...streetsBetween(...rows, 'row')]

  // Nine points, 36 px apart, follow the bends of a street. They reach 16 px beyond the tile,
  // which hides the line ends.
  const steps = Array.from({ length: 9 }, (_, i) => -16 + (i * (size + 32)) / 8)
  const path = ({ kind, index }: Street) =>
    `M${steps.map((px) => toPixels(kind === 'row' ? [lngAt(px), latOf(index, lngAt(px))] : [lngOf(index, latAt(px)), latAt(px)])).join('L')}`
  // Streets have their listed width at zoom 14 and grow by 28% with each level, up to 2.6 times.
  const thickness = Math.min(2.6, Math.max(0.5, 1.28 ** (zoom - 14)))
  const displayedRank = (street: Street) => (isRiver(street) ? 'river' : streetStep > 1 && rankOf(street) < 3 ? 2 : rankOf(street))
  // Rivers come first and larger streets last, so streets cross over rivers and larger ones cover
  // smaller ones.
  const layers = (['river', 1, 2, 3, 4] as const).map((rank) => {
    const d = streets
      .filter((street) => displayedRank(street) === rank)
      .map(path)
      .join('')
    const [edge, fill, width] = streetStyles[rank]
    const stroke = (colour: string, strokeWidth: number) =>
      `<path d="${d}" stroke="${colour}" stroke-width="${(strokeWidth * thickness).toFixed(1)}"/>`
    // The wide edge is drawn for the whole rank before the narrower fill, so that crossings within
    // a rank stay open.
    return d && stroke(edge, width + 1.6) + stroke(fill, width)
  })

  let blockShapes = ''
  let labels = ''
  const label = (at: Point, text: string, colour: string, font = 11, more = '') =>
    `<text transform="translate(${toPixels(at)})${more}" font-size="${font}" fill="${colour}">${text}</text>`
  if (zoom >= 13) {
    for (let column = columns[0] - 1; column <= columns[1]; column++) {
      for (let row = rows[0] - 1; row <= rows[1]; row++) {
        // Maps fractions of a block to a point: 0, 0 is its south-west corner and 1, 1 its
        // north-east one.
        const corner = (right: number, up: number): Point => {
          const [[west, south], [east, north]] = [crossing(column, row), crossing(column + 1, row + 1)]
          return [west + (east - west) * right, south + (north - south) * up]
        }
        const area = (left: number, low: number, right: number, high: number) =>
          `M${[corner(left, low), corner(right, low), corner(right, high), corner(left, high)].map(toPixels).join('L')}Z`
        const landUse = hash(column, row * 3)
        if (landUse < 0.09) blockShapes += `<path d="${area(0, 0, 1, 1)}" fill="#cfe6c4"/>`
        else if (landUse < 0.12)
          blockShapes += `<path d="${area(0.15, 0.15, 0.85, 0.85)}" fill="#a9cdea" stroke="#a9cdea" stroke-width="${block / 6}" stroke-linejoin="round"/>`
        else if (zoom >= 16) {
          // Two rows of three houses. House 4 starts at 0.39 across and 0.54 up, and the hash
          // varies its size.
          const houses = [0, 1, 2, 3, 4, 5].map((i) => {
            const [left, low] = [0.1 + (i % 3) * 0.29, 0.12 + Math.floor(i / 3) * 0.42]
            return area(left, low, left + 0.14 + hash(column + i, row) * 0.1, low + 0.16 + hash(row + i, column) * 0.16)
          })
          blockShapes += `<path d="${houses.join('')}" fill="#e7e5e0" stroke="#dcd9d2" stroke-width=".6"/>`
        }
        // At zoom 16 only every other block, as on a chessboard, shows its place; closer in, each
        // one does.
        if (zoom >= 16 && (zoom > 16 || (column + row) % 2)) {
          const { name, location } = poiOf(column, row)
          const at = location.split(',').map(Number) as Point
          const [cx, cy] = toPixels(at).split(' ')
          labels += `<circle cx="${cx}" cy="${cy}" r="3" fill="#6c8ebf" stroke="#fff"/>${label(at, name, '#5c6b7d', 10, ' translate(0 14)')}`
        }
      }
    }
  }
  if (zoom >= 14) {
    const labelInterval = zoom < 16 ? 4 : 1
    for (const street of streets.filter(
      ({ index }) => labelInterval === 1 || rankOf({ kind: 'row', index }) > 1 || isRiver({ kind: 'row', index }),
    )) {
      const crossStreets = street.kind === 'row' ? columns : rows
      for (let i = crossStreets[0]; i <= crossStreets[1]; i++) {
        // Leaves a name on every third block at zoom 16 and above, on every twelfth below. Adding
        // the street's index staggers the names of neighbouring streets.
        if ((i + street.index) % (labelInterval * 3)) continue
        const at = street.kind === 'row' ? crossing(i, street.index) : crossing(street.index, i)
        const next = street.kind === 'row' ? crossing(i + 1, street.index) : crossing(street.index, i + 1)
        const middle: Point = [(at[0] + next[0]) / 2, (at[1] + next[1]) / 2]
        const river = isRiver(street)
        const text = river ? `${nameOf(street).slice(0, 2)}河` : nameOf(street)
        // Names of columns are written vertically.
        if (street.kind === 'row') labels += label(middle, text, river ? '#5a8db8' : '#7b7f86', 10, ' translate(0 4)')
        else
          labels += [...text]
            .map((letter, n) => label(middle, letter, river ? '#5a8db8' : '#7b7f86', 10, ` translate(0 ${n * 11 - 12})`))
            .join('')
      }
    }
  }
  if (zoom < 14) {
    for (const { at, name } of zoom < 8 ? cityList.filter((_, i) => [0, 1, 11].includes(i)) : cityList)
      labels += label(at, name.slice(0, -1), '#33383f', zoom < 8 ? 12 : 15)
  }
  // With paint-order the white outline lies behind the letters instead of eating into them.
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><rect width="100%" height="100%" fill="#f4f3ef"/>${blockShapes}<g fill="none" stroke-linejoin="round">${layers.join('')}</g><g text-anchor="middle" font-family="system-ui,'PingFang SC','Noto Sans CJK SC',sans-serif" stroke="#fff" stroke-width="2.5" paint-order="stroke" stroke-linejoin="round">${labels}</g></svg>`
}
