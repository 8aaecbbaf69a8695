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
  /** The upload URL. */
  action: () => string
  ocrType: '身份证' | '营业执照'
  /** `false` for the back of a card. */
  side?: boolean
  /** Summarises the recognised text in one line; returns an empty one if there is no text. */
  line: (text: RecognisedText) => string | undefined
  /** Uses the recognised text; not called without any. */
  take: (text: RecognisedText) => void
}

/** A photo of a document, from its selection to the recognised text. `document-photo` shows it. */
export interface DocumentPhoto {
  /** "failed": the upload or the recognition can be retried. "unread": no text was recognised. */
  state: 'none' | 'sending' | 'reading' | 'failed' | 'unread' | 'read'
  /** The photo's local path. */
  path: string
  /** The id of the uploaded file; empty before. */
  id: string
  /** Of the upload, in percent. */
  progress: number
  /** The recognised text, or the error. */
  message: string
  /** Lets the user select a photo; the old one stays until then. */
  choose(): Promise<void>
  /** Repeats the step that failed. */
  retry(): Promise<void>
  remove(): void
}

export const isBusy = ({ state }: DocumentPhoto): boolean => state === 'sending' || state === 'reading'

const hasResponse = (failure: unknown): boolean =>
  failure instanceof ApiError && failure.response.code !== undefined && !isExpired(failure.response.code)

export function documentPhoto({ $d, action, ocrType, side = true, line, take }: Options): DocumentPhoto {
  let file: File
  let sending = new AbortController()

  async function send(): Promise<void> {
    const isNewest = trackLatest(photo)
    sending.abort()
    sending = new AbortController()
    Object.assign(photo, { state: 'sending', id: '', progress: 0, message: '' })
    const compressed = await compressImage(file)
    if (!isNewest()) return
    const onProgress = (progress: number) => (photo.progress = Math.min(progress, 99))
    const { code, msg, data } = await storeFile({ url: action(), file: compressed, signal: sending.signal, onProgress })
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
      if (isNewest()) Object.assign(photo, { state: hasResponse(failure) ? 'unread' : 'failed', message: errorText(failure) })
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
