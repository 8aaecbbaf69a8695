import { registerPlugin } from '@capacitor/core'
import { isOwn } from './addresses'
import { toQuery, withQuery, type ShellFailure } from './network'
import { isNative } from './system'

export interface UploadRecord {
  url: string
  file: Blob
  fileName?: string
  /** The form field of the file. */
  name: string
  header?: Record<string, string>
  formData?: Record<string, string>
  /** Percent. */
  onProgress?: (progress: number) => void
  signal?: AbortSignal
}

/** Sends a file; ends with the status and the body as text. */
export async function upload(record: UploadRecord): Promise<{ statusCode: number; data: string }> {
  if (!isNative) return uploadFromBrowser(record)
  try {
    const { uploadFromPhone } = await import('./phone-upload')
    // Beside a large file no other fields can be sent.
    return await uploadFromPhone({ ...record, url: withQuery(record.url, toQuery(record.formData)) })
  } catch (failure) {
    throw { errMsg: `uploadFile:fail ${(failure as Error).message}` } satisfies ShellFailure
  }
}

function uploadFromBrowser(record: UploadRecord): Promise<{ statusCode: number; data: string }> {
  return new Promise((resolve, reject) => {
    const call = new XMLHttpRequest()
    const form = new FormData()
    for (const [name, value] of Object.entries(record.formData ?? {})) form.append(name, value)
    form.append(record.name, record.file, record.fileName ?? (record.file as File).name ?? 'file')
    let silence: ReturnType<typeof setTimeout> | undefined
    const fail = (why: string) => () => reject({ errMsg: `uploadFile:fail ${why}` } satisfies ShellFailure)
    // A large file may take its time, as long as it moves on.
    const listen = () => {
      clearTimeout(silence)
      silence = setTimeout(() => call.abort(), 60_000)
    }
    call.open('POST', record.url)
    for (const [name, value] of Object.entries(record.header ?? {})) call.setRequestHeader(name, value)
    call.upload.onprogress = ({ loaded, total }) => {
      listen()
      record.onProgress?.(total ? Math.round((loaded / total) * 100) : 0)
    }
    call.onload = () => resolve({ statusCode: call.status, data: call.responseText })
    call.onerror = fail('connection')
    call.onabort = fail('abort')
    call.onloadend = () => clearTimeout(silence)
    listen()
    record.signal?.addEventListener('abort', () => call.abort())
    call.send(form)
  })
}

export interface DownloadRecord {
  url: string
  onProgress?: (received: number, total: number) => void
  signal?: AbortSignal
}

interface DownloadsPlugin {
  announce(file: { url: string }): Promise<void>
}

const downloads = registerPlugin<DownloadsPlugin>('Downloads')

/** Frames reach the phone's own side by an address too, so it fetches nothing that the app has not announced. */
async function withLogin(url: string, init: RequestInit): Promise<Response> {
  if (isNative) await downloads.announce({ url }).catch(() => {})
  return fetch(url, init)
}

/** A phone passes `fetch` on to its own side, which takes every login along, also to where a stranger's host leads on. */
const asStranger = (url: string, init: RequestInit): Promise<Response> => {
  const { CapacitorWebFetch = fetch } = window as { CapacitorWebFetch?: typeof fetch }
  return CapacitorWebFetch(url, { ...init, credentials: 'omit' })
}

/** Fetches a file; the answer holds its bytes whatever the status is. */
export async function download({ url, onProgress, signal }: DownloadRecord): Promise<{ statusCode: number; file: Blob }> {
  try {
    const response = await (isOwn(url) ? withLogin : asStranger)(url, { signal })
    const total = Number(response.headers.get('content-length') ?? 0)
    const chunks: BlobPart[] = []
    let received = 0
    const reader = response.body?.getReader()
    for (let part = await reader?.read(); part && !part.done; part = await reader?.read()) {
      chunks.push(part.value as BlobPart)
      received += part.value.length
      onProgress?.(received, total)
    }
    return { statusCode: response.status, file: new Blob(chunks, { type: response.headers.get('content-type') ?? '' }) }
  } catch (failure) {
    throw { errMsg: `downloadFile:fail ${(failure as Error).message}` } satisfies ShellFailure
  }
}
