import { accountIdOf, type Person } from '@/store/account-storage'
import type { FileDownload } from '@/store/records'
import { folders, isStorageFull, safeFileName } from '@/shell/files'
import { NoViewer, openFile } from '@/shell/export-file'
import { download } from '@/shell/transfer'
import { dialog, hideLoading, showLoading, toast } from '@/shell/notices'
import { pages } from '@/shell/pages'
import { datetime } from './datetime'
import { getImageByName } from './files'
import { ownFolder, releasePath, reservePath } from './own-files'
import { fileAddress } from './space'
import { guid } from './texts'

interface Caller extends Person {
  $d: HelperObject
  readonly vFileDownloading: FileDownload[]
}

export interface Attachment {
  fileRefId: string
  fileName: string
}

interface Running {
  fileRefId: string
  account: string
  control: AbortController
  stored: Promise<string>
}

/** Why a download has ended without a file. */
export class DownloadFailure extends Error {
  constructor(readonly reason: 'cancelled' | 'full' | 'broken' | 'loggedOut') {
    super({ full: '手机存储空间不足', loggedOut: '请先登录', cancelled: '', broken: '' }[reason])
  }
}

const running = new Set<Running>()

/** The pending download of the same file for the same account, whichever page has started it. */
export function runningDownload(caller: Caller, { fileRefId }: Attachment): Promise<string> | undefined {
  return [...running].find((task) => task.fileRefId === fileRefId && task.account === accountIdOf(caller))?.stored
}

/**
 * Downloads a stored file into the account's folder and returns its path; rejects with a `DownloadFailure`. Continues after the page has
 * closed. Until it ends, it has a row in `vFileDownloading`.
 */
export async function downloadFile(caller: Caller, file: Attachment): Promise<string> {
  const account = accountIdOf(caller)
  if (!account) throw new DownloadFailure('loggedOut')
  const task: Running = {
    fileRefId: file.fileRefId,
    account,
    control: new AbortController(),
    stored: Promise.resolve(''),
  }
  running.add(task)
  return (task.stored = runDownload(caller, file, task))
}

async function runDownload(caller: Caller, { fileRefId, fileName }: Attachment, task: Running): Promise<string> {
  const { account, control } = task
  const row: FileDownload = {
    id: guid(),
    fileRefId,
    account,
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
  let path = ''
  try {
    const folder = await ownFolder(caller)
    path = await reservePath(folder, row.fileName)
    row.fileName = path.slice(folder.length)
    await folders.write(`${path}lock`, new Blob())
    await folders.write(path, new Blob())
    let publishedAt = 0
    const { statusCode, file } = await download({
      url: fileAddress(fileRefId),
      name: fileName,
      signal: control.signal,
      onProgress: (received, total) => {
        row.downloadedSize = received
        row.totalSize = Math.max(total, received)
        row.progress = Math.round((received / row.totalSize) * 10_000) / 100
        row.time = datetime.formatDate2Str('yyyy-MM-dd HH:mm', new Date())!
        if (Date.now() - publishedAt < 250) return
        publishedAt = Date.now()
        publish()
      },
    })
    if (statusCode !== 200) throw new Error(`The file space answered ${statusCode}`)
    await folders.write(path, file)
    await folders.remove(`${path}lock`)
    return path
  } catch (failure) {
    if (!control.signal.aborted) throw new DownloadFailure(isStorageFull(failure) ? 'full' : 'broken')
    if (path) await Promise.all([folders.remove(path), folders.remove(`${path}lock`)])
    throw new DownloadFailure('cancelled')
  } finally {
    running.delete(task)
    releasePath(path)
    caller.$d.setStore('vFileDownloading', others())
  }
}

/** Cancels all running downloads and deletes their incomplete files. */
export const cancelDownloads = (): void => running.forEach(({ control }) => control.abort())

/** Opens a file in an app of the device. If there is none, a message says so, with the file's path if `showsPath`. */
export async function showFile(file: Blob, name: string, showsPath = false): Promise<void> {
  await openFile(file, name).catch((failure) => {
    const place = showsPath && failure instanceof NoViewer ? `，文件存储地址：${failure.path}` : ''
    return dialog({ content: `没有合适的应用打开文件${place}`, showCancel: false })
  })
}

interface Opening {
  /** The file is on the device and needs no loading overlay. */
  isHere?: boolean
  failed?: string
  /** If no app can open the file, the message contains its path on the phone. */
  showsPath?: boolean
}

/** Downloads a file and opens it. Returns `false` if the download has failed or the user has left the page. */
export async function openFrom(
  url: string,
  name: string,
  { isHere, failed = '文件没有打开，请重试', showsPath = true }: Opening = {},
): Promise<boolean> {
  const page = pages.stack.at(-1)!
  if (!isHere) showLoading('加载中')
  const response = await download({ url, name, signal: page.closeSignal }).catch(() => undefined)
  hideLoading()
  if (!page.isTop) return false
  if (response?.statusCode === 200) await showFile(response.file, name, showsPath)
  else toast(failed)
  return response?.statusCode === 200
}

/** Opens a downloaded file; returns `false` if it no longer exists. */
export async function openDownloaded(path: string): Promise<boolean> {
  const file = await folders.read(path)
  if (file) await showFile(file, path.split('/').at(-1)!)
  return Boolean(file)
}
