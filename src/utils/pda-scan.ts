import { handheldScanner } from '@/shell/bridges'

/** Some terminals tell a code twice. */
const echo = 150
let busy = false

/** Tells each code that the terminal's scanner reads; the answer stops it. */
export function broadcastScan(heard: (code: string) => void): () => void {
  return handheldScanner.listen((code) => {
    if (busy) return
    busy = true
    setTimeout(() => (busy = false), echo)
    heard(code)
  })
}
