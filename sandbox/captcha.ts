import { crc32, deflateSync } from 'node:zlib'

/** A bitmap of 5 × 7 pixels for each digit, one byte per row. */
const digits = [
  '0e11131519110e',
  '040c040404040e',
  '0e11010204081f',
  '1f02040201110e',
  '02060a121f0202',
  '1f101e0101110e',
  '0608101e11110e',
  '1f010204080808',
  '0e11110e11110e',
  '0e11110f01020c',
].map((rows) => rows.match(/../g)!.map((row) => parseInt(row, 16)))

const [width, height] = [240, 96]
const toRatio = (from: number, to: number, value: number) => Math.min(1, Math.max(0, (value - from) / (to - from)))

/** The darkness of a digit at a point, interpolated between its pixels to round the edges. */
function darknessAt(digit: number, x: number, y: number): number {
  const pixelAt = (column: number, row: number) => (column < 0 || column > 4 ? 0 : ((digits[digit]![row] ?? 0) >> (4 - column)) & 1)
  const [column, row] = [Math.floor(x), Math.floor(y)]
  const [right, below] = [x - column, y - row]
  return (
    (pixelAt(column, row) * (1 - right) + pixelAt(column + 1, row) * right) * (1 - below) +
    (pixelAt(column, row + 1) * (1 - right) + pixelAt(column + 1, row + 1) * right) * below
  )
}

function createChunk(name: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(name), data])
  const [length, checksum] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  checksum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, checksum])
}

/** A PNG of the digits, each slanted differently, with a curve across them. */
export function drawCode(code: string): Buffer {
  const slants = [...code].map(() => Math.random() * 0.6 - 0.3)
  const phase = Math.random() * 6
  const rows = Buffer.alloc(height * (width * 3 + 1))
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const digitIndex = Math.min(code.length - 1, Math.floor((x - 12) / 54))
      const slant = slants[digitIndex] ?? 0
      const digitX = x - 12 - digitIndex * 54 - 8 + slant * (y - height / 2)
      const digitDarkness = digitIndex < 0 ? 0 : toRatio(0.28, 0.55, darknessAt(Number(code[digitIndex]), digitX / 8.5, (y - 18) / 9))
      const curveDarkness = 1 - toRatio(0.8, 2.2, Math.abs(y - 48 - 20 * Math.sin(x / 34 + phase)))
      const darkness = Math.max(digitDarkness, curveDarkness * 0.55)
      const at = y * (width * 3 + 1) + 1 + x * 3
      rows.set([238 - darkness * 190, 243 - darkness * 150, 250 - darkness * 70], at)
    }
  }
  const header = Buffer.alloc(13)
  header.writeUInt32BE(width, 0)
  header.writeUInt32BE(height, 4)
  header.set([8, 2], 8)
  const signature = Buffer.from('89504e470d0a1a0a', 'hex')
  return Buffer.concat([
    signature,
    createChunk('IHDR', header),
    createChunk('IDAT', deflateSync(rows)),
    createChunk('IEND', Buffer.alloc(0)),
  ])
}
