/*
 * Paints a poster on an offscreen canvas and resolves with it as a PNG blob. All coordinates are
 * in px of a 420 × 550 layout, which `c.scale` maps to 840 × 1100 device pixels. Later shapes
 * cover earlier ones, so the order of the calls matters.
 */
import { toCanvas } from 'qrcode'
import { color } from '@/utils/theme'

const [width, height, picture] = [420, 550, 420]
/** Device pixels per px, for the high resolution of phones. */
const scale = 2

/** An image to share: a title and the QR code of the link. */
export async function drawPoster(link: string, title: string, from: string): Promise<Blob> {
  const canvas = Object.assign(document.createElement('canvas'), { width: width * scale, height: height * scale })
  const c = canvas.getContext('2d')!
  const text = (content: string, x: number, y: number, size: number, fill: string, weight = 400) => {
    c.font = `${weight} ${size}px "PingFang SC", "Noto Sans CJK SC", sans-serif`
    c.fillStyle = fill
    // The last argument squeezes a text wider than 348 px; it never wraps.
    c.fillText(content, x, y, width - 72)
  }
  const box = (x: number, y: number, w: number, h: number, r: number, fill: string) => {
    c.beginPath()
    c.roundRect(x, y, w, h, r)
    c.fillStyle = fill
    c.fill()
  }
  c.scale(scale, scale)
  box(0, 0, width, height, 0, 'white')

  const gradient = c.createLinearGradient(0, 0, width, picture)
  gradient.addColorStop(0, color.primary)
  gradient.addColorStop(1, color.primaryDark)
  c.fillStyle = gradient
  c.fillRect(0, 0, width, picture - 60)
  c.globalAlpha = 0.12
  // A corner radius of half the side turns each box into a circle; the canvas edge cuts off the
  // overhang.
  for (const [x, y, r] of [[370, 40, 110], [30, 330, 90]] as const) box(x - r, y - r, 2 * r, 2 * r, r, 'white') // prettier-ignore
  c.globalAlpha = 1
  // A sheet of paper with its lines.
  box(36, 96, width - 72, 220, 16, 'white')
  text(title, 60, 146, 26, '#242530', 600)
  text(from, 60, 178, 15, '#797b88')
  for (const [y, w] of [[206, 300], [232, 230], [258, 270], [284, 160]] as const) box(60, y, w, 10, 5, '#eef0f4') // prettier-ignore

  const code = document.createElement('canvas')
  // Drawn at 100 px under the scale of 2, the 200 pixels map one to one. The white box supplies
  // the omitted margin: 12 px per side.
  await toCanvas(code, link, { margin: 0, width: 100 * scale })
  box(148, 358, 124, 124, 16, 'white')
  c.drawImage(code, 160, 370, 100, 100)
  c.textAlign = 'center'
  text('扫码查看详情~', width / 2, 508, 16, '#242530')
  return new Promise((done, fail) => canvas.toBlob((blob) => (blob ? done(blob) : fail(new Error('No picture'))), 'image/png'))
}
