import { shallowReactive } from 'vue'

/** The address of the sound that the app's only player is playing. */
export const player = shallowReactive({ url: '' })
let element: HTMLAudioElement | undefined

function openPlayer(): HTMLAudioElement {
  const audio = new Audio()
  audio.onended = audio.onpause = () => (player.url = '')
  return audio
}

/** Plays a sound from its start, in place of another one. Rejects when the device can't play it. */
export async function playSound(url: string): Promise<void> {
  element ??= openPlayer()
  element.src = url
  try {
    const playback = element.play()
    player.url = url
    await playback
  } catch (failure) {
    // Another sound has replaced it.
    if ((failure as DOMException).name === 'AbortError') return
    player.url = ''
    throw failure
  }
}

export function stopSound(): void {
  element?.pause()
  player.url = ''
}

export interface Recording {
  file: File
  /** A blob address, valid while the app runs. */
  path: string
  /** Milliseconds. */
  duration: number
}

export interface Recorder {
  stop(): void
  /** Resolves when the recording has ended, by `stop` or at its limit. */
  recorded: Promise<Recording>
}

/** Records for at most `limit` ms; rejects if the user refuses the microphone or there is none. */
export async function recordSound(limit: number): Promise<Recorder> {
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1, sampleRate: 44_100 } })
  const type = ['audio/mp4', 'audio/webm'].find((it) => MediaRecorder.isTypeSupported(it))
  const recorder = new MediaRecorder(stream, { mimeType: type, audioBitsPerSecond: 192_000 })
  const parts: Blob[] = []
  recorder.ondataavailable = ({ data }) => parts.push(data)
  const start = performance.now()
  const stop = () => recorder.state !== 'inactive' && recorder.stop()
  const timer = setTimeout(stop, limit)
  const recorded = new Promise<Recording>((done) => {
    recorder.onstop = () => {
      const duration = Math.min(limit, performance.now() - start)
      clearTimeout(timer)
      stream.getTracks().forEach((track) => track.stop())
      const [kind = 'audio/webm'] = recorder.mimeType.split(';')
      const file = new File(parts, `voice.${kind.split('/')[1]}`, { type: kind })
      done({ file, path: URL.createObjectURL(file), duration })
    }
  })
  recorder.start()
  return { stop, recorded }
}
