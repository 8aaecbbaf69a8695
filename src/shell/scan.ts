import { reactive } from 'vue'
import { handheldScanner } from './bridges'

/** The scanner lies over all pages while it is open; `CodeScanner.vue` draws it. */
export const scanner = reactive({ isOpen: false, isLoading: false, close: (_text?: string) => {} })

/** Reads a QR code with the camera or from a picture. The answer is its text; nothing when the user closes the scanner. */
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

type Heard = (code: string) => void

/** Some terminals tell a code twice. */
const echo = 150
let last = { code: '', at: -Infinity }
const hearers: Heard[] = []

handheldScanner.listen((code) => {
  const now = performance.now()
  if (code === last.code && now - last.at < echo) return
  last = { code, at: now }
  hearers.at(-1)?.(code)
})

/** Tells each code that a handheld terminal's own scanner reads, until somebody else listens; the answer stops it. */
export function onScanned(heard: Heard): () => void {
  hearers.push(heard)
  return () => void hearers.splice(hearers.indexOf(heard), 1)
}
