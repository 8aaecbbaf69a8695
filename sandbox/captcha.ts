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
const smooth = (from: number, to: number, value: number) => Math.min(1, Math.max(0, (value - from) / (to - from)))

/** The darkness of a digit at a point, interpolated between its pixels to round the edges. */
function ink(digit: number, x: number, y: number): number {
  const dot = (column: number, row: number) => (column < 0 || column > 4 ? 0 : ((digits[digit]![row] ?? 0) >> (4 - column)) & 1)
  const [column, row] = [Math.floor(x), Math.floor(y)]
  const [right, below] = [x - column, y - row]
  return (
    (dot(column, row) * (1 - right) + dot(column + 1, row) * right) * (1 - below) +
    (dot(column, row + 1) * (1 - right) + dot(column + 1, row + 1) * right) * below
  )
}

function chunk(name: string, data: Uint8Array): Buffer {
  const body = Buffer.concat([Buffer.from(name), data])
  const [length, sum] = [Buffer.alloc(4), Buffer.alloc(4)]
  length.writeUInt32BE(data.length)
  sum.writeUInt32BE(crc32(body))
  return Buffer.concat([length, body, sum])
}

/** A PNG of the digits, each slanted differently, with a curve across them. */
export function drawCode(code: string): Buffer {
  const leans = [...code].map(() => Math.random() * 0.6 - 0.3)
  const phase = Math.random() * 6
  const rows = Buffer.alloc(height * (width * 3 + 1))
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      const place = Math.min(code.length - 1, Math.floor((x - 12) / 54))
      const lean = leans[place] ?? 0
      const left = x - 12 - place * 54 - 8 + lean * (y - height / 2)
      const letter = place < 0 ? 0 : smooth(0.28, 0.55, ink(Number(code[place]), left / 8.5, (y - 18) / 9))
      const curve = 1 - smooth(0.8, 2.2, Math.abs(y - 48 - 20 * Math.sin(x / 34 + phase)))
      const dark = Math.max(letter, curve * 0.55)
      const at = y * (width * 3 + 1) + 1 + x * 3
      rows.set([238 - dark * 190, 243 - dark * 150, 250 - dark * 70], at)
    }
  }
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(height, 4)
  head.set([8, 2], 8)
  const signature = Buffer.from('89504e470d0a1a0a', 'hex')
  return Buffer.concat([signature, chunk('IHDR', head), chunk('IDAT', deflateSync(rows)), chunk('IEND', Buffer.alloc(0))])
}
