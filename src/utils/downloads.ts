import type { AccountInfo, FileDownload } from '@/store/records'
import { folders, safeFileName } from '@/shell/files'
import { download } from '@/shell/network'
import { datetime } from './datetime'
import { getImageByName } from './files'
import { fileAddress } from './space'
import { guid } from './texts'

interface Caller {
  $d: HelperObject
  readonly vFileDownloading: FileDownload[]
  readonly vUserInfo: AccountInfo
}

interface Attachment {
  fileRefId: string
  fileName: string
}

/** Where the files of an account lie on the device; beside an unfinished one lies its name + "lock". */
export const downloadFolder = (phone = ''): string => `_downloads/appFileManager/${phone}/`

/** The running downloads, each with the path it will have. */
const running = new Map<AbortController, string>()

/** Takes a name that no other file has. What an earlier try has left may be overwritten. */
async function reserve(folder: string, name: string, control: AbortController): Promise<string> {
  const names = (await folders.list(folder)).map((file) => file.name)
  const isTaken = (path: string) =>
    [...running.values()].includes(folder + path) || (names.includes(path) && !names.includes(`${path}lock`))
  let free = name
  for (let i = 1; isTaken(free); i++) free = name.replace(/(\.\w+)?$/, `(${i})$1`)
  running.set(control, folder + free)
  return free
}

const phoneOf = ({ vUserInfo }: Caller): string => vUserInfo.attributes?.phone ?? ''

export const isDownloading = (caller: Caller, { fileRefId }: Attachment): boolean =>
  caller.vFileDownloading.some((row) => row.fileRefId === fileRefId && row.phone === phoneOf(caller))

/**
 * Brings a stored file into the account's folder; the answer is its path. Goes on when the page has closed, as a row
 * of `vFileDownloading` that ends however the download ends, and touches no other.
 */
export async function downloadFile(caller: Caller, { fileRefId, fileName }: Attachment): Promise<string> {
  const phone = phoneOf(caller)
  const folder = downloadFolder(phone)
  const control = new AbortController()
  const row: FileDownload = {
    id: guid(),
    fileRefId,
    phone,
    fileName: safeFileName(fileName, fileRefId),
    downloadedSize: 0,
    totalSize: 0,
    progress: 0,
    time: '',
    type: getImageByName(fileName),
  }
  const others = () => caller.vFileDownloading.filter(({ id }) => id !== row.id)
  const publish = () => caller.$d.setStore('vFileDownloading', [...others(), { ...row }])
  running.set(control, '')
  publish()
  try {
    row.fileName = await reserve(folder, row.fileName, control)
    const path = folder + row.fileName
    await folders.write(path, new Blob())
    await folders.write(`${path}lock`, new Blob())
    let told = 0
    const { statusCode, file } = await download({
      url: fileAddress(fileRefId),
      signal: control.signal,
      onProgress: (received, total) => {
        row.downloadedSize = received
        row.totalSize = Math.max(total, received)
        row.progress = Math.round((received / row.totalSize) * 10_000) / 100
        row.time = datetime.formatDate2Str('yyyy-MM-dd HH:mm', new Date())!
        if (Date.now() - told < 250) return
        told = Date.now()
        publish()
      },
    })
    if (statusCode !== 200) throw new Error(`The file space answered ${statusCode}`)
    await folders.write(path, file)
    await folders.remove(`${path}lock`)
    return path
  } catch (failure) {
    const path = running.get(control)
    if (path && control.signal.aborted) await Promise.all([folders.remove(path), folders.remove(`${path}lock`)])
    throw failure
  } finally {
    running.delete(control)
    caller.$d.setStore('vFileDownloading', others())
  }
}

/** Ends every running download; nothing of them stays behind. */
export const cancelDownloads = (): void => running.forEach((_, control) => control.abort())
