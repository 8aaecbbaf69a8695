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
    const stallTimer = startStallTimer(() => call.abort())
    const fail = (why: string) => () => reject({ errMsg: `uploadFile:fail ${why}` } satisfies ShellFailure)
    call.open('POST', record.url)
    for (const [name, value] of Object.entries(record.header ?? {})) call.setRequestHeader(name, value)
    call.upload.onprogress = ({ loaded, total }) => {
      stallTimer.restart()
      record.onProgress?.(total ? Math.round((loaded / total) * 100) : 0)
    }
    call.onload = () => resolve({ statusCode: call.status, data: call.responseText })
    call.onerror = fail('connection')
    call.onabort = fail('abort')
    call.onloadend = stallTimer.stop
    record.signal?.addEventListener('abort', () => call.abort())
    call.send(form)
  })
}

export interface DownloadRecord {
  url: string
  /** A web page comes as a file only where it is called one. */
  name?: string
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
const fetchWithoutLogin = (url: string, init: RequestInit): Promise<Response> => {
  const { CapacitorWebFetch = fetch } = window as { CapacitorWebFetch?: typeof fetch }
  return CapacitorWebFetch(url, { ...init, credentials: 'omit' })
}

/** A login's or a proxy's page in place of the file; some servers call every file a page. */
async function isStrayPage(file: Blob, name: string): Promise<boolean> {
  if (!file.type.includes('html') || /\.(x?html?|xml|svg)$/i.test(name)) return false
  const start = await new Response(file.slice(0, 10_000)).text()
  if (!/^\s*</.test(start)) return false
  // Many programs write tables and texts as web pages, office software even with scripts in them.
  const isText = /\.(xls|doc|txt)$/i.test(name)
  return !isText || (/<(form|script)\b|http-equiv=["']?refresh/i.test(start) && !start.includes('schemas-microsoft-com'))
}

/** Fetches a file; the answer holds its bytes whatever the status is. */
export async function download({ url, name = '', onProgress, signal }: DownloadRecord): Promise<{ statusCode: number; file: Blob }> {
  try {
    const { status, file } = await fetchBlob(url, { signal, onProgress, fetchWith: isOwn(url) ? withLogin : fetchWithoutLogin })
    // A refusal comes with the status of a file, is short and brings no record along, as an answer that somebody has stored does.
    const answer = file.size < 10_000 && (await new Response(file).json().catch(() => undefined))
    if (answer?.msg !== undefined && Number(answer.code) && !(answer.data instanceof Object)) throw new Error('refused')
    if (!file.size || (await isStrayPage(file, name))) throw new Error('no file')
    return { statusCode: status, file }
  } catch (failure) {
    throw { errMsg: `downloadFile:fail ${(failure as Error).message}` } satisfies ShellFailure
  }
}
