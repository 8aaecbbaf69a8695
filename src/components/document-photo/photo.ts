import { reactive } from 'vue'
import { quiet } from '@/http/endpoints'
import { ApiError, isExpired } from '@/http/envelope'
import type { RecognisedText } from '@/http/groups/org'
import { choosePhoto, compressImage } from '@/shell/picked-files'
import { trackLatest } from '@/utils/track-latest'
import { storeFile } from '@/utils/space'
import { errorText } from '@/utils/show-error'

interface Options {
  $d: HelperObject
  /** The address of the file space. */
  action: () => string
  ocrType: '身份证' | '营业执照'
  /** `false` for the back of a card. */
  side?: boolean
  /** Says in a line what was recognised; an empty one when there was nothing. */
  line: (text: RecognisedText) => string | undefined
  /** Takes it over; not asked for a photo with nothing on it. */
  take: (text: RecognisedText) => void
}

/** A photo of a document, from the camera to the text on it. `document-photo` draws it. */
export interface DocumentPhoto {
  /** "failed": sending or reading can be tried again. "unread": nothing is recognised on it. */
  state: 'none' | 'sending' | 'reading' | 'failed' | 'unread' | 'read'
  /** The photo on the device. */
  path: string
  /** The stored file; empty until there is one. */
  id: string
  /** Percent. */
  progress: number
  /** What was recognised, or what went wrong. */
  message: string
  /** Takes another photo; the one that is there stays until then. */
  choose(): Promise<void>
  /** Goes on where it went wrong. */
  retry(): Promise<void>
  remove(): void
}

export const isBusy = ({ state }: DocumentPhoto): boolean => state === 'sending' || state === 'reading'

const wasAnswered = (failure: unknown): boolean =>
  failure instanceof ApiError && failure.response.code !== undefined && !isExpired(failure.response.code)

export function documentPhoto({ $d, action, ocrType, side = true, line, take }: Options): DocumentPhoto {
  let file: File
  let sending = new AbortController()

  async function send(): Promise<void> {
    const isNewest = trackLatest(photo)
    sending.abort()
    sending = new AbortController()
    Object.assign(photo, { state: 'sending', id: '', progress: 0, message: '' })
    const small = await compressImage(file)
    if (!isNewest()) return
    const onProgress = (progress: number) => (photo.progress = Math.min(progress, 99))
    const { code, msg, data } = await storeFile({ url: action(), file: small, signal: sending.signal, onProgress })
    if (!isNewest()) return
    if (code !== 0) return void Object.assign(photo, { state: 'failed', message: msg })
    Object.assign(photo, { id: data[0]!.id, progress: 100 })
    await read()
  }

  async function read(): Promise<void> {
    const isNewest = trackLatest(photo)
    photo.state = 'reading'
    try {
      const text = (await $d.api.org.ocrGetInfo({ ocrType, spaceId: photo.id, side }, [], { ...quiet, timeout: 20_000 })) ?? {}
      if (!isNewest()) return
      const message = line(text)
      if (message) take(text)
      Object.assign(photo, message ? { state: 'read', message } : { state: 'unread', message: '没有识别出文字' })
    } catch (failure) {
      if (isNewest()) Object.assign(photo, { state: wasAnswered(failure) ? 'unread' : 'failed', message: errorText(failure) })
    }
  }

  const photo: DocumentPhoto = reactive({
    state: 'none',
    path: '',
    id: '',
    progress: 0,
    message: '',
    async choose() {
      const picked = await choosePhoto()
      if (!picked) return
      file = picked.file
      photo.path = picked.path
      await send()
    },
    retry: () => (photo.id ? read() : send()),
    remove() {
      trackLatest(photo)
      sending.abort()
      Object.assign(photo, { state: 'none', path: '', id: '', message: '' })
    },
  })
  return photo
}
