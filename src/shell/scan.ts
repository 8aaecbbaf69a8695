import { reactive } from 'vue'
import { handheldScanner } from './bridges'

/** The scanner covers all pages while it is open; `CodeScanner.vue` renders it. */
export const scanner = reactive({ isOpen: false, isLoading: false, close: (_text?: string) => {} })

/** Reads a QR code with the camera or from a picture. Returns its text, or nothing if the user closes the scanner. */
export function scanCode(): Promise<string | undefined> {
  scanner.close()
  scanner.isOpen = true
  return new Promise((done) => {
    scanner.close = (text) => {
      stop()
      scanner.isOpen = false
      scanner.close = () => {}
      done(text)
    }
    const stop = onScanned(scanner.close)
  })
}

type CodeListener = (code: string) => void

/** Milliseconds: some terminals send a code twice. */
const repeatTime = 150
let last = { code: '', at: -Infinity }
const scanListeners: CodeListener[] = []

handheldScanner.listen((code) => {
  const now = performance.now()
  if (code === last.code && now - last.at < repeatTime) return
  last = { code, at: now }
  scanListeners.at(-1)?.(code)
})

/** Calls `listener` with each code that a handheld terminal scans, unless there is a newer listener; the returned function stops it. */
export function onScanned(listener: CodeListener): () => void {
  scanListeners.push(listener)
  return () => void scanListeners.splice(scanListeners.indexOf(listener), 1)
}
