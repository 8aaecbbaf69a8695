import { Capacitor } from '@capacitor/core'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { writePhoneFile } from './phone-files'
import { isNative } from './system'
import { startWorker } from './worker'

const cacheName = 'saved-files'
const folder = '/saved-files/'

/** The last part of a file name from outside, without characters that have a meaning in paths. */
export function cleanFileName(name: string, fallback: string): string {
  const last = name.split(/[\\/]/).at(-1) ?? ''
  // oxlint-disable-next-line no-control-regex
  const clean = last.replace(/[\u0000-\u001f\u007f<>:"|?*]/g, '').trim()
  return /^\.*$/.test(clean) ? fallback : clean
}

/** The same, but shortened: phones allow names of 255 bytes, and a copy's name is a few bytes longer. */
export function safeFileName(name: string, fallback: string): string {
  const clean = cleanFileName(name, fallback)
  const ending = /\.\w{1,10}$/.exec(clean)?.[0] ?? ''
  const start = new TextEncoder().encode(clean.slice(0, clean.length - ending.length))
  // As a stream, it ignores a character that is cut off at the end.
  return new TextDecoder().decode(start.subarray(0, 200), { stream: true }) + ending
}

/** Each part encoded, so that "#" and "%" in a name stay part of it. */
const addressOf = (path: string): string => folder + path.split('/').map(encodeURIComponent).join('/')

async function openCache(): Promise<Cache> {
  if (!('caches' in window)) throw new Error('此浏览器不能保存文件')
  return caches.open(cacheName)
}

/** Saves a file; returns an address that can be displayed, also after a restart. */
export async function saveFile(file: Blob, name = 'file'): Promise<string> {
  const path = `${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 8)}/${withFileExtension(safeFileName(name, 'file'), file)}`
  if (isNative) return Capacitor.convertFileSrc(await writePhoneFile(Directory.Data, `saved/${path}`, file))
  // The worker serves the addresses of saved files.
  await startWorker()
  const address = addressOf(path)
  await writeToCache(address, file)
  return address
}

/** In a browser, saved files can't be displayed after a forced reload, which bypasses the service worker. */
export const canShowSavedFile = (address: string): boolean => !address.startsWith(folder) || Boolean(navigator.serviceWorker?.controller)

/** The given files that no longer exist: a browser deletes some when it needs space. */
export async function lostFiles(addresses: string[]): Promise<string[]> {
  const own = addresses.filter((address) => address.startsWith(folder))
  if (!own.length) return []
  const existingPaths = new Set((await (await openCache()).keys()).map(({ url }) => new URL(url).pathname))
  return own.filter((address) => !existingPaths.has(address))
}

async function writeToCache(address: string, file: Blob): Promise<void> {
  const headers = {
    'content-type': file.type || 'application/octet-stream',
    'content-security-policy': 'sandbox',
    'x-size': String(file.size),
    'x-time': String(Date.now()),
  }
  await (await openCache()).put(address, new Response(file, { headers }))
}

export async function removeSavedFile(address: string): Promise<void> {
  if (!isNative) await (await openCache()).delete(address)
  else {
    const path = decodeURI(address).split('/saved/')[1]
    if (path) await Filesystem.deleteFile({ path: `saved/${path}`, directory: Directory.Data }).catch(() => {})
  }
}

/** Requests the permission to read files; only old Android phones ask the user. */
export async function mayReadFiles(): Promise<boolean> {
  return !isNative || (await Filesystem.requestPermissions()).publicStorage === 'granted'
}

/** A file could not be written because the device has no room left. */
export const isStorageFull = (failure: unknown): boolean =>
  failure instanceof Error && (failure.name === 'QuotaExceededError' || /ENOSPC|no space left|enough space/i.test(failure.message))

export interface FolderFile {
  name: string
  size: number
  /** Milliseconds since the epoch. */
  time: number
}

/** Files saved under given names: "folder/name". */
export const folders = {
  async list(path: string): Promise<FolderFile[]> {
    if (isNative) {
      const { files } = await Filesystem.readdir({ path: `saved/${path}`, directory: Directory.Data }).catch(() => ({ files: [] }))
      return files.map(({ name, size, mtime }) => ({ name, size, time: mtime }))
    }
    if (!('caches' in window)) return []
    const cache = await caches.open(cacheName)
    const start = addressOf(path).replace(/\/?$/, '/')
    const found = (await cache.keys()).map(({ url }) => new URL(url).pathname).filter((address) => address.startsWith(start))
    return Promise.all(
      found.map(async (address) => {
        const headers = (await cache.match(address))?.headers
        const number = (name: string) => Number(headers?.get(name) ?? 0)
        return { name: decodeURIComponent(address.slice(start.length)), size: number('x-size'), time: number('x-time') }
      }),
    )
  },
  async read(path: string): Promise<Blob | undefined> {
    if (!isNative) return (await (await openCache()).match(addressOf(path)))?.blob()
    const { uri } = await Filesystem.getUri({ path: `saved/${path}`, directory: Directory.Data })
    return (await fetch(Capacitor.convertFileSrc(uri)).catch(() => undefined))?.blob()
  },
  async write(path: string, file: Blob): Promise<void> {
    if (isNative) await writePhoneFile(Directory.Data, `saved/${path}`, file)
    else await writeToCache(addressOf(path), file)
  },
  async move(from: string, to: string): Promise<void> {
    if (isNative) {
      const directory = Directory.Data
      const folder = to.slice(0, to.lastIndexOf('/'))
      // The plug-in rejects if the folder exists.
      await Filesystem.mkdir({ path: `saved/${folder}`, directory, recursive: true }).catch(() => {})
      return Filesystem.rename({ from: `saved/${from}`, to: `saved/${to}`, directory })
    }
    const cache = await openCache()
    const file = await cache.match(addressOf(from))
    if (file) await cache.put(addressOf(to), file)
    await cache.delete(addressOf(from))
  },
  async remove(path: string): Promise<void> {
    if (!isNative) await (await openCache()).delete(addressOf(path))
    else await Filesystem.deleteFile({ path: `saved/${path}`, directory: Directory.Data }).catch(() => {})
  },
}

/** What a browser displays without running scripts of the file. */
export const displayableTypes: Record<string, string> = {
  pdf: 'application/pdf',
  txt: 'text/plain',
  mp4: 'video/mp4',
  webm: 'video/webm',
  mp3: 'audio/mpeg',
  wav: 'audio/wav',
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
  webp: 'image/webp',
  bmp: 'image/bmp',
}

const officeType = 'application/vnd.openxmlformats-officedocument'
const types = Object.entries({
  ...displayableTypes,
  svg: 'image/svg+xml',
  doc: 'application/msword',
  docx: `${officeType}.wordprocessingml.document`,
  xls: 'application/vnd.ms-excel',
  xlsx: `${officeType}.spreadsheetml.sheet`,
  ppt: 'application/vnd.ms-powerpoint',
  pptx: `${officeType}.presentationml.presentation`,
})

/** Adds a missing file extension: it decides what displays or opens the file. */
export const withFileExtension = (name: string, file: Blob): string => {
  const ending = types.find(([, type]) => type === file.type)?.[0]
  return ending && !/\.\w+$/.test(name) ? `${name}.${ending}` : name
}
