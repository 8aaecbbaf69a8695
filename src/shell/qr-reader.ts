import { fetchCode } from './code'

interface Detector {
  detect(picture: ImageBitmapSource): Promise<{ rawValue: string }[]>
}

const options = { formats: ['qr_code' as const] }

/** The browser's own one, or a small one that comes with the app: many phones have none, or one that refuses to work. */
async function openDetector(): Promise<Detector> {
  const { BarcodeDetector: Own } = globalThis as { BarcodeDetector?: new (wanted: typeof options) => Detector }
  const own = Own && new Own(options)
  const works = await own?.detect(new ImageData(32, 32)).catch(() => undefined)
  if (own && works) return own
  const { BarcodeDetector } = await fetchCode(() => import('qr/decode.js'), '扫码功能加载失败，请检查网络后重试')
  return new BarcodeDetector(options)
}

/** The text of the QR code in a picture, which is made smaller first: large ones take long. "" when there is none. */
export type ReadQr = (picture: CanvasImageSource, size: { width: number; height: number }, most?: number) => Promise<string>

export async function openQrReader(): Promise<ReadQr> {
  const detector = await openDetector()
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  return async (picture, { width, height }, most = 800) => {
    const scale = Math.min(1, most / Math.max(width, height))
    Object.assign(canvas, { width: width * scale, height: height * scale })
    context.drawImage(picture, 0, 0, canvas.width, canvas.height)
    const [code] = await detector.detect(canvas)
    return code?.rawValue ?? ''
  }
}
