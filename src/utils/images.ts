import { isSavedShown, lostFiles, removeSavedFile, saveFile } from '@/shell/files'
import { download } from '@/shell/transfer'
import { withQuery } from '@/shell/network'
import { storage } from '@/shell/storage'
import { fileAddress, smallAddress } from './space'

interface Caller {
  $d: HelperObject
}

interface ImageOptions {
  /** Whose picture the id stands for; without it the id is a file's. */
  type?: 'avatar' | 'orgLogo'
  /** The width of the thumbnail. */
  thumbPX?: number
  /** Fetches the picture anew. */
  isClear?: boolean
}

function remoteAddress(id: string, { $d }: Caller, { type, thumbPX }: ImageOptions): string {
  const { org } = $d.api
  if (type === 'avatar') return org.person.getPersonAvatar({}, [id], 'getUrlParams')
  if (type === 'orgLogo') return org.orgLogo({}, [id], 'getUrlParams')
  return thumbPX ? smallAddress(id, thumbPX) : fileAddress(id)
}

/** Fetches a picture to keep it; a web page in its place, as a proxy sends it, is none. */
export async function fetchPicture(url: string): Promise<Blob> {
  const { statusCode, file } = await download({ url })
  if (statusCode !== 200 || /^(application\/pdf|text\/)/.test(file.type)) throw new Error('下载临时文件失败')
  return file
}

async function keep(key: string, address: string): Promise<void> {
  storage.set(key, await saveFile(await fetchPicture(address)))
}

const prefix = 'KOLT_CACHE_'
/** Those of people and enterprises change under their address, at which the browser may still have the old one. */
const changes = new Map<string, number>()

/** What the id stands for has another picture now. */
export function forgetPicture(id: string): void {
  changes.set(id, Date.now())
  for (const key of storage.keys()) {
    if (!key.startsWith(`${prefix}${id}_`)) continue
    removeSavedFile(storage.get<string>(key) ?? '').catch(() => {})
    storage.remove(key)
  }
}

/** Pictures whose copies are gone are fetched anew. */
export async function forgetLostPictures(): Promise<void> {
  const copies = new Map(storage.keys().flatMap((key) => (key.startsWith(prefix) ? [[storage.get<string>(key) ?? '', key]] : [])))
  for (const address of await lostFiles([...copies.keys()])) storage.remove(copies.get(address)!)
}

/** The copy of a picture on the device, or its address while there is none; the copy is then made for the next time. */
export function getImgByCache(id: string, caller: Caller, options: ImageOptions = {}): string {
  if (!id) return ''
  const key = `${prefix}${id}_${options.thumbPX || '00000'}`
  const saved = storage.get<string>(key)
  const changed = changes.get(id)
  const address = withQuery(remoteAddress(id, caller, options), changed ? `t=${changed}` : '')
  if (saved && !options.isClear) return isSavedShown(saved) ? saved : address
  setTimeout(() => keep(key, address).catch((failure) => console.warn('A picture was not kept', failure)), 10)
  return address
}
