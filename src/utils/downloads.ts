import type { AccountInfo, FileDownload } from '@/store/records'
import { folders, isStorageFull, safeFileName } from '@/shell/files'
import { NoViewer, openFile } from '@/shell/hand-over'
import { download } from '@/shell/transfer'
import { dialog, hideLoading, showLoading, toast } from '@/shell/notices'
import { pages } from '@/shell/pages'
import { datetime } from './datetime'
import { getImageByName } from './files'
import { fileAddress } from './space'
import { guid } from './texts'

interface Caller {
  $d: HelperObject
  readonly vFileDownloading: FileDownload[]
  readonly vUserInfo: AccountInfo
}

export interface Attachment {
  fileRefId: string
  fileName: string
}

interface Running {
  fileRefId: string
  phone: string
  control: AbortController
  /** Where the file will lie, as soon as it has a name there. */
  path: string
  stored: Promise<string>
}

/** Why a download has ended without its file. */
export class DownloadFailure extends Error {
  constructor(readonly reason: 'cancelled' | 'full' | 'broken') {
    super(reason === 'full' ? '手机存储空间不足' : '')
  }
}

/** Where the files of an account lie on the device; beside an unfinished one lies its name + "lock". */
export const downloadFolder = (phone = ''): string => `_downloads/appFileManager/${safeFileName(phone, '')}/`

const running = new Set<Running>()
const isComing = (path: string): boolean => [...running].some((other) => other.path === path)

/** Takes a name that no other file has. What an earlier try has left may be overwritten. */
async function reserve(folder: string, name: string, task: Running): Promise<void> {
  const coming = new Set([...running].map(({ path }) => path))
  const names = (await folders.list(folder)).map((file) => file.name)
  const isTaken = (other: string) =>
    coming.has(folder + other) || isComing(folder + other) || (names.includes(other) && !names.includes(`${other}lock`))
  let free = name
  for (let i = 1; isTaken(free); i++) free = name.replace(/(\.\w+)?$/, `(${i})$1`)
  task.path = folder + free
}

const phoneOf = ({ vUserInfo }: Caller): string => vUserInfo.attributes?.phone ?? ''

/** The file that is on its way already for the same account, wherever that was asked. */
export function runningDownload(caller: Caller, { fileRefId }: Attachment): Promise<string> | undefined {
  return [...running].find((task) => task.fileRefId === fileRefId && task.phone === phoneOf(caller))?.stored
}

/**
 * Brings a stored file into the account's folder; the answer is its path, a failure is a `DownloadFailure`. Goes on when
 * the page has closed, as a row of `vFileDownloading` that ends however the download ends, and touches no other.
 */
export function downloadFile(caller: Caller, file: Attachment): Promise<string> {
  const task: Running = {
    fileRefId: file.fileRefId,
    phone: phoneOf(caller),
    control: new AbortController(),
    path: '',
    stored: Promise.resolve(''),
  }
  running.add(task)
  return (task.stored = bring(caller, file, task))
}

async function bring(caller: Caller, { fileRefId, fileName }: Attachment, task: Running): Promise<string> {
  const { phone, control } = task
  const folder = downloadFolder(phone)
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
  publish()
  try {
    await reserve(folder, row.fileName, task)
    const { path } = task
    row.fileName = path.slice(folder.length)
    await folders.write(`${path}lock`, new Blob())
    await folders.write(path, new Blob())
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
    if (!control.signal.aborted) throw new DownloadFailure(isStorageFull(failure) ? 'full' : 'broken')
    if (task.path) await Promise.all([folders.remove(task.path), folders.remove(`${task.path}lock`)])
    throw new DownloadFailure('cancelled')
  } finally {
    running.delete(task)
    caller.$d.setStore('vFileDownloading', others())
  }
}

/** Ends every running download; nothing of them stays behind. */
export const cancelDownloads = (): void => running.forEach(({ control }) => control.abort())

/** Opens a file with what the device has for it, or says that there is nothing, and perhaps where it lies. */
export async function showFile(file: Blob, name: string, tellsPlace = false): Promise<void> {
  await openFile(file, name).catch((failure) => {
    const place = tellsPlace && failure instanceof NoViewer ? `，文件存储地址：${failure.path}` : ''
    return dialog({ content: `没有合适的应用打开文件${place}`, showCancel: false })
  })
}

interface Opening {
  /** It lies on the device, and needs no veil. */
  isHere?: boolean
  failed?: string
  /** Without an app that opens it, the user is told where it lies on his phone. */
  tellsPlace?: boolean
}

/** Fetches a file and opens it, as long as the user stays on the page. Tells whether it came. */
export async function openFrom(
  url: string,
  name: string,
  { isHere, failed = '文件没有打开，请重试', tellsPlace = true }: Opening = {},
): Promise<boolean> {
  const page = pages.stack.at(-1)!
  if (!isHere) showLoading('加载中')
  const answer = await download({ url, signal: page.closed }).catch(() => undefined)
  hideLoading()
  if (!page.isTop) return false
  if (answer?.statusCode === 200) await showFile(answer.file, name, tellsPlace)
  else toast(failed)
  return answer?.statusCode === 200
}

/** Opens a downloaded file; false when it is gone. */
export async function openDownloaded(path: string): Promise<boolean> {
  const file = await folders.read(path)
  if (file) await showFile(file, path.split('/').at(-1)!)
  return Boolean(file)
}
