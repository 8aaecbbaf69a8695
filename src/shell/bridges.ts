import { registerPlugin } from '@capacitor/core'
import { isNative } from './system'
import { isTestBuild } from './test-build'

type TextListener = (text: string) => void

interface TextPlugin {
  send(message: { text: string }): Promise<void>
  addListener(event: 'message', listener: (message: { text: string }) => void): Promise<unknown>
}

/** Exchanges texts with a native plug-in. Browsers have none: there, tests send its messages with `play`. */
class Bridge {
  private listeners = new Set<TextListener>()
  private plugin?: TextPlugin
  /** What the app has sent without a plug-in. */
  readonly sent: string[] = []

  constructor(name: string) {
    if (!isNative) return
    this.plugin = registerPlugin<TextPlugin>(name)
    void this.plugin.addListener('message', ({ text }) => this.play(text)).catch(() => {})
  }

  listen(listener: TextListener): () => void {
    this.listeners.add(listener)
    return () => this.listeners.delete(listener)
  }

  send(text: string): void {
    if (this.plugin) void this.plugin.send({ text }).catch(() => {})
    else if (isTestBuild) this.sent.push(text)
  }

  play(text: string): void {
    this.listeners.forEach((listener) => listener(text))
  }
}

/** The chat app that can contain the Android build. */
export const chatHost = new Bridge('ChatHost')
/** The scanner of handheld terminals: each scanned code comes as a text. */
export const handheldScanner = new Bridge('HandheldScanner')

// Browser tests use these in place of the plug-ins.
if (isTestBuild) Object.assign(window, { bridges: { chatHost, handheldScanner } })
