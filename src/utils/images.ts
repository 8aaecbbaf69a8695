import { canShowSavedFile, lostFiles, removeSavedFile, saveFile } from '@/shell/files'
import { download } from '@/shell/transfer'
import { withQuery } from '@/shell/network'
import { storage } from '@/shell/storage'
import { fileAddress, smallAddress } from './space'

interface Caller {
  $d: HelperObject
}

interface ImageOptions {
  /** The id is that of a person or an enterprise; without `type`, that of a file. */
  type?: 'avatar' | 'orgLogo'
  /** The thumbnail's width in pixels. */
  thumbPX?: number
  /** Downloads the picture again. */
  isClear?: boolean
}

function remoteAddress(id: string, { $d }: Caller, { type, thumbPX }: ImageOptions): string {
  const { org } = $d.api
  if (type === 'avatar') return org.person.getPersonAvatar({}, [id], 'getUrlParams')
  if (type === 'orgLogo') return org.orgLogo({}, [id], 'getUrlParams')
  return thumbPX ? smallAddress(id, thumbPX) : fileAddress(id)
}

/** Downloads a picture to save it. Rejects a web page, which proxies may send instead. */
export async function fetchPicture(url: string): Promise<Blob> {
  const { statusCode, file } = await download({ url })
  if (statusCode !== 200 || /^(application\/pdf|text\/)/.test(file.type)) throw new Error('下载临时文件失败')
  return file
}

async function saveCopy(key: string, address: string): Promise<void> {
  storage.set(key, await saveFile(await fetchPicture(address)))
}

const prefix = 'KOLT_CACHE_'
/** By id: when a picture has changed. Its address stays the same, and the browser may have cached the old one. */
const changes = new Map<string, number>()

/** Call this when the picture for this id has changed. */
export function forgetPicture(id: string): void {
  changes.set(id, Date.now())
  for (const key of storage.keys()) {
    if (!key.startsWith(`${prefix}${id}_`)) continue
    removeSavedFile(storage.get<string>(key) ?? '').catch(() => {})
    storage.remove(key)
  }
}

/** Forgets the copies that the browser has deleted. */
export async function forgetLostPictures(): Promise<void> {
  const copies = new Map(storage.keys().flatMap((key) => (key.startsWith(prefix) ? [[storage.get<string>(key) ?? '', key]] : [])))
  for (const address of await lostFiles([...copies.keys()])) storage.remove(copies.get(address)!)
}

/** The address of the saved copy, else the remote address; a copy is then saved for the next time. */
export function getImgByCache(id: string, caller: Caller, options: ImageOptions = {}): string {
  if (!id) return ''
  const key = `${prefix}${id}_${options.thumbPX || '00000'}`
  const saved = storage.get<string>(key)
  const changedAt = changes.get(id)
  const address = withQuery(remoteAddress(id, caller, options), changedAt ? `t=${changedAt}` : '')
  if (saved && !options.isClear) return canShowSavedFile(saved) ? saved : address
  setTimeout(() => saveCopy(key, address).catch((failure) => console.warn('A picture was not kept', failure)), 10)
  return address
}
