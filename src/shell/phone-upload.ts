import { CapacitorHttp } from '@capacitor/core'
import { FileTransfer } from '@capacitor/file-transfer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { stallTimeout } from './fetching'
import { cleanFileName, safeFileName } from './files'
import { asBase64, writePhoneFile } from './phone-files'
import { newId } from './system'
import type { UploadRecord } from './transfer'

type Reply = { statusCode: number; data: string }

/** Bytes. Larger files take so long that users want to see the progress. */
const maxDirectSize = 2 << 20
const timeouts = { connectTimeout: stallTimeout, readTimeout: stallTimeout }

const nameOf = ({ file, fileName }: UploadRecord): string => cleanFileName(fileName ?? (file as File).name ?? '', 'file')

/** Phones know no type for many file extensions, and servers refuse an empty one. */
const typeOf = ({ file }: UploadRecord): string => file.type || 'application/octet-stream'

/** The plug-in writes one byte for each character of a file name. */
const asBytes = (text: string): string => String.fromCharCode(...new TextEncoder().encode(text))

async function sendDirectly(record: UploadRecord): Promise<Reply> {
  const { url, file, name: key, header } = record
  const part = { key, type: 'base64File', value: await asBase64(file), contentType: typeOf(record), fileName: asBytes(nameOf(record)) }
  const { status, data } = await CapacitorHttp.request({
    url,
    method: 'POST',
    headers: { ...header, 'Content-Type': 'multipart/form-data' },
    dataType: 'formData',
    data: [part],
    ...timeouts,
  })
  return { statusCode: status, data: typeof data === 'string' ? data : JSON.stringify(data) }
}

/** The plug-in's error for a failed transfer, with the server's response if there was one. */
interface TransferFailure {
  code?: string
  data?: { httpStatus?: number; body?: string }
}
/** The file couldn't be read: old phones need a permission even for the app's own files, and some can't find Chinese names. */
const isUnreadable = ({ code }: TransferFailure) => code === 'OS-PLUG-FLTR-0006' || code === 'OS-PLUG-FLTR-0007'

async function sendFromCache(record: UploadRecord): Promise<Reply> {
  const { file, name: fileKey, header: headers, onProgress, signal } = record
  const folder = `upload/${newId()}`
  // Isn't sent, but identifies the file in progress events: several files have the same URL.
  const url = `${record.url}#${folder}`
  const listener = await FileTransfer.addListener('progress', (progressEvent) => {
    if (progressEvent.url === url && progressEvent.contentLength)
      onProgress?.(Math.round((progressEvent.bytes / progressEvent.contentLength) * 100))
  })
  try {
    const path = await writePhoneFile(Directory.Cache, `${folder}/${safeFileName(nameOf(record), 'file')}`, file, signal)
    const options = { url, path, fileKey, mimeType: typeOf(record), headers, progress: true, ...timeouts }
    const { responseCode, response } = await FileTransfer.uploadFile(options)
    return { statusCode: Number(responseCode), data: response ?? '' }
  } catch (failure) {
    const { httpStatus, body = '' } = (failure as TransferFailure).data ?? {}
    if (httpStatus) return { statusCode: httpStatus, data: body }
    if (isUnreadable(failure as TransferFailure)) return sendDirectly(record)
    throw failure
  } finally {
    void listener.remove()
    void Filesystem.rmdir({ directory: Directory.Cache, path: folder, recursive: true }).catch(() => {})
  }
}

/** Uploads a file by native code, which can't be stopped: cancelling only rejects the promise. */
export function uploadFromPhone(record: UploadRecord): Promise<Reply> {
  const cancelled = new Promise<never>((_, reject) => record.signal?.addEventListener('abort', () => reject(new Error('abort'))))
  return Promise.race([record.file.size > maxDirectSize ? sendFromCache(record) : sendDirectly(record), cancelled])
}
