import { registerPlugin } from '@capacitor/core'
import { isOwn } from './addresses'
import { startStallTimer, fetchBlob } from './fetching'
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

/** Uploads a file; resolves with the HTTP status and the body as text. */
export async function upload(record: UploadRecord): Promise<{ statusCode: number; data: string }> {
  if (!isNative) return uploadFromBrowser(record)
  try {
    const { uploadFromPhone } = await import('./phone-upload')
    // A phone can't send other form fields with a large file.
    return await uploadFromPhone({ ...record, url: withQuery(record.url, toQuery(record.formData)) })
  } catch (failure) {
    throw { errMsg: `uploadFile:fail ${(failure as Error).message}` } satisfies ShellFailure
  }
}

function uploadFromBrowser(record: UploadRecord): Promise<{ statusCode: number; data: string }> {
  return new Promise((resolve, reject) => {
    const xhr = new XMLHttpRequest()
    const form = new FormData()
    for (const [name, value] of Object.entries(record.formData ?? {})) form.append(name, value)
    form.append(record.name, record.file, record.fileName ?? (record.file as File).name ?? 'file')
    const stallTimer = startStallTimer(() => xhr.abort())
    const fail = (reason: string) => () => reject({ errMsg: `uploadFile:fail ${reason}` } satisfies ShellFailure)
    xhr.open('POST', record.url)
    for (const [name, value] of Object.entries(record.header ?? {})) xhr.setRequestHeader(name, value)
    xhr.upload.onprogress = ({ loaded, total }) => {
      stallTimer.restart()
      record.onProgress?.(total ? Math.round((loaded / total) * 100) : 0)
    }
    xhr.onload = () => resolve({ statusCode: xhr.status, data: xhr.responseText })
    xhr.onerror = fail('connection')
    xhr.onabort = fail('abort')
    xhr.onloadend = stallTimer.stop
    record.signal?.addEventListener('abort', () => xhr.abort())
    xhr.send(form)
  })
}

export interface DownloadRecord {
  url: string
  /** The expected file name: it decides whether an HTML response is accepted. */
  name?: string
  onProgress?: (received: number, total: number) => void
  signal?: AbortSignal
}

interface DownloadsPlugin {
  announce(file: { url: string }): Promise<void>
}

const downloads = registerPlugin<DownloadsPlugin>('Downloads')

/** Frames can call the phone's native download address too, so it loads only what the app has announced. */
async function withLogin(url: string, init: RequestInit): Promise<Response> {
  if (isNative) await downloads.announce({ url }).catch(() => {})
  return fetch(url, init)
}

/**
 * On a phone, `fetch` is native and always sends the login, even if another host redirects to the platform. This uses the web view's own.
 */
const fetchWithoutLogin = (url: string, init: RequestInit): Promise<Response> => {
  const { CapacitorWebFetch = fetch } = window as { CapacitorWebFetch?: typeof fetch }
  return CapacitorWebFetch(url, { ...init, credentials: 'omit' })
}

/** A login or proxy page instead of the file; some servers declare every file as HTML. */
async function isStrayPage(file: Blob, name: string): Promise<boolean> {
  if (!file.type.includes('html') || /\.(x?html?|xml|svg)$/i.test(name)) return false
  const start = await new Response(file.slice(0, 10_000)).text()
  if (!/^\s*</.test(start)) return false
  // Many programs save tables and texts as HTML, office software even with scripts.
  const isText = /\.(xls|doc|txt)$/i.test(name)
  return !isText || (/<(form|script)\b|http-equiv=["']?refresh/i.test(start) && !start.includes('schemas-microsoft-com'))
}

/** Downloads a file, whatever the HTTP status; rejects if the platform refuses or sends no file. */
export async function download({ url, name = '', onProgress, signal }: DownloadRecord): Promise<{ statusCode: number; file: Blob }> {
  try {
    const { status, file } = await fetchBlob(url, { signal, onProgress, fetchWith: isOwn(url) ? withLogin : fetchWithoutLogin })
    // A refusal has the HTTP status of a file, is short and has no record in `data`. A file that contains a saved response has one.
    const response = file.size < 10_000 && (await new Response(file).json().catch(() => undefined))
    if (response?.msg !== undefined && Number(response.code) && !(response.data instanceof Object)) throw new Error('refused')
    if (!file.size || (await isStrayPage(file, name))) throw new Error('no file')
    return { statusCode: status, file }
  } catch (failure) {
    throw { errMsg: `downloadFile:fail ${(failure as Error).message}` } satisfies ShellFailure
  }
}
