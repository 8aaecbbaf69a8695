import { CapacitorHttp } from '@capacitor/core'
import { FileTransfer } from '@capacitor/file-transfer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { stallTimeout } from './fetching'
import { cleanFileName, safeFileName } from './files'
import { asBase64, writePhoneFile } from './phone-files'
import { newId } from './system'
import type { UploadRecord } from './transfer'

type Reply = { statusCode: number; data: string }

/** What is larger takes long enough for people to want to see how far it has got. */
const small = 2 << 20
const timeouts = { connectTimeout: stallTimeout, readTimeout: stallTimeout }

const nameOf = ({ file, fileName }: UploadRecord): string => cleanFileName(fileName ?? (file as File).name ?? '', 'file')

/** Phones know no type for many endings, and a server refuses an empty one. */
const typeOf = ({ file }: UploadRecord): string => file.type || 'application/octet-stream'

/** A phone writes one byte for each character of a file's name. */
const asBytes = (text: string): string => String.fromCharCode(...new TextEncoder().encode(text))

async function sendWhole(record: UploadRecord): Promise<Reply> {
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

/** What the phone says of a transfer that has failed: the server's answer too, if there was one. */
interface TransferFailure {
  code?: string
  data?: { httpStatus?: number; body?: string }
}
/** Old phones ask for the right to read files, also for those of the app itself; some find none with a Chinese name. */
const isUnread = ({ code }: TransferFailure) => code === 'OS-PLUG-FLTR-0006' || code === 'OS-PLUG-FLTR-0007'

async function sendFromCache(record: UploadRecord): Promise<Reply> {
  const { file, name: fileKey, header: headers, onProgress, signal } = record
  const folder = `upload/${newId()}`
  // Not sent along, but told with each progress: several files go to the same address.
  const url = `${record.url}#${folder}`
  const listener = await FileTransfer.addListener('progress', (told) => {
    if (told.url === url && told.contentLength) onProgress?.(Math.round((told.bytes / told.contentLength) * 100))
  })
  try {
    const path = await writePhoneFile(Directory.Cache, `${folder}/${safeFileName(nameOf(record), 'file')}`, file, signal)
    const options = { url, path, fileKey, mimeType: typeOf(record), headers, progress: true, ...timeouts }
    const { responseCode, response } = await FileTransfer.uploadFile(options)
    return { statusCode: Number(responseCode), data: response ?? '' }
  } catch (failure) {
    const { httpStatus, body = '' } = (failure as TransferFailure).data ?? {}
    if (httpStatus) return { statusCode: httpStatus, data: body }
    if (isUnread(failure as TransferFailure)) return sendWhole(record)
    throw failure
  } finally {
    void listener.remove()
    void Filesystem.rmdir({ directory: Directory.Cache, path: folder, recursive: true }).catch(() => {})
  }
}

/** Sends a file past the web view. Nothing stops a phone that has begun; whoever cancels just hears no more of it. */
export function uploadFromPhone(record: UploadRecord): Promise<Reply> {
  const cancelled = new Promise<never>((_, reject) => record.signal?.addEventListener('abort', () => reject(new Error('abort'))))
  return Promise.race([record.file.size > small ? sendFromCache(record) : sendWhole(record), cancelled])
}
