import type { ReadResult } from 'zxing-wasm/reader'
import program from 'zxing-wasm/reader/zxing_reader.wasm?url'
import { fetchCode } from './code'
import { fetchBlob } from './fetching'
import { scanner } from './scan'

interface Detector {
  detect(picture: ImageData): Promise<{ rawValue: string }[]>
}

const options = { formats: ['qr_code' as const] }

let loadedDetector: Promise<Detector> | undefined

const sizeOf = ({ position: { topLeft, bottomRight } }: ReadResult) => Math.hypot(topLeft.x - bottomRight.x, topLeft.y - bottomRight.y)

async function fetchDetector(): Promise<Detector> {
  const [{ prepareZXingModule, readBarcodes }, { status, file }] = await Promise.all([import('zxing-wasm/reader'), fetchBlob(program)])
  if (status !== 200) throw new Error(`${program}: ${status}`)
  // By default, the library loads its program from the internet.
  await prepareZXingModule({ overrides: { wasmBinary: await file.arrayBuffer() }, fireImmediately: true })
  return {
    async detect(picture) {
      const codes = await readBarcodes(picture, { formats: ['QRCodeModel2'], textMode: 'Plain' })
      // They are sorted from top to bottom, but the user aims at the largest one.
      codes.sort((a, b) => sizeOf(b) - sizeOf(a))
      return codes.map(({ text }) => ({ rawValue: text.replace(/^\uFEFF/, '') }))
    },
  }
}

async function loadDetector(): Promise<Detector> {
  scanner.isLoading = true
  try {
    return await fetchCode(fetchDetector, '扫码功能加载失败，请检查网络后重试', () => scanner.isOpen, false)
  } catch (failure) {
    loadedDetector = undefined
    throw failure
  } finally {
    scanner.isLoading = false
  }
}

/** The browser's own, or the app's: many phones have none, or one that doesn't work. */
async function openDetector(): Promise<Detector> {
  const { BarcodeDetector: NativeDetector } = globalThis as { BarcodeDetector?: new (wanted: typeof options) => Detector }
  const nativeDetector = NativeDetector && new NativeDetector(options)
  const works = await nativeDetector?.detect(new ImageData(32, 32)).catch(() => undefined)
  if (nativeDetector && works) return nativeDetector
  return (loadedDetector ??= loadDetector())
}

/**
 * Reads the QR code in a picture; "" if there is none. First scales the picture to at most `maxSide` pixels per side, because large ones take
 * long.
 */
export type ReadQr = (picture: CanvasImageSource, size: { width: number; height: number }, maxSide?: number) => Promise<string>

export async function openQrReader(): Promise<ReadQr> {
  const detector = await openDetector()
  const canvas = document.createElement('canvas')
  const context = canvas.getContext('2d', { willReadFrequently: true })!
  return async (picture, { width, height }, maxSide = 800) => {
    const scale = Math.min(1, maxSide / Math.max(width, height))
    Object.assign(canvas, { width: Math.ceil(width * scale), height: Math.ceil(height * scale) })
    context.drawImage(picture, 0, 0, canvas.width, canvas.height)
    const [code] = await detector.detect(context.getImageData(0, 0, canvas.width, canvas.height))
    return code?.rawValue ?? ''
  }
}
