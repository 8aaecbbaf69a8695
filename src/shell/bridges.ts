import { registerPlugin } from '@capacitor/core'
import { isNative } from './system'
import { isTrial } from './trial'

type Heard = (text: string) => void

interface TextPlugin {
  send(message: { text: string }): Promise<void>
  addListener(event: 'message', listener: (message: { text: string }) => void): Promise<unknown>
}

/** A line of texts to something beside the app. In a browser nobody is there; a test takes its place through `play`. */
class Bridge {
  private listeners = new Set<Heard>()
  private plugin?: TextPlugin
  /** What the app has sent while no plug-in was there. */
  readonly sent: string[] = []

  constructor(name: string) {
    if (!isNative) return
    this.plugin = registerPlugin<TextPlugin>(name)
    void this.plugin.addListener('message', ({ text }) => this.play(text)).catch(() => {})
  }

  listen(listener: Heard): () => void {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  send(text: string): void {
    if (this.plugin) void this.plugin.send({ text }).catch(() => {})
    else if (isTrial) this.sent.push(text)
  }

  play(text: string): void {
    this.listeners.forEach((listener) => listener(text))
  }
}

/** The chat host app that the Android build can live in. */
export const chatHost = new Bridge('ChatHost')
/** The scanner of handheld terminals: each scanned code comes as a text. */
export const handheldScanner = new Bridge('HandheldScanner')

// The browser tests play the other side.
if (isTrial) Object.assign(window, { bridges: { chatHost, handheldScanner } })
