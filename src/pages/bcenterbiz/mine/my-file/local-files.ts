/*
 * Builds and filters the list of downloaded files. `readFolder` turns a folder's content into
 * rows, `withRunning` then lays the running downloads over them, and `isOfType` and `progressText`
 * work on the single rows.
 */
import type { FolderFile } from '@/shell/files'
import type { FileDownload } from '@/store/records'
import { datetime } from '@/utils/datetime'
import { getFileSize, getImageByName, getSuffixName } from '@/utils/files'
import { isMarker } from '@/utils/own-files'

/** A downloaded file, or a running download. */
export interface LocalFileEntry {
  fileName: string
  /** The icon for its type. */
  type: string
  downloadedSize: number
  totalSize: number
  /** 0: complete, 1: interrupted, undefined: running. */
  state?: 0 | 1
  time: string
}

/** Interrupted downloads first, then the newest files. */
export function readFolder(files: FolderFile[]): LocalFileEntry[] {
  // A marker is named like its file plus four characters; cutting these gives the name of the
  // interrupted file.
  const unfinished = new Set(files.filter(isMarker).map(({ name }) => name.slice(0, -4)))
  const stateOf = ({ name }: FolderFile) => (unfinished.has(name) ? 1 : 0)
  // `filter` makes a new array, so the sorting leaves the caller's `files` in order.
  return files
    .filter((file) => !isMarker(file))
    .sort((a, b) => stateOf(b) - stateOf(a) || b.time - a.time)
    .map((file) => ({
      fileName: file.name,
      type: getImageByName(file.name),
      downloadedSize: file.size,
      totalSize: file.size,
      state: stateOf(file),
      time: datetime.formatDate2Str('yyyy-MM-dd HH:mm', file.time)!,
    }))
}

/** Puts running downloads first, in place of their incomplete files. */
export function withRunning(rows: LocalFileEntry[], running: FileDownload[]): LocalFileEntry[] {
  const names = new Set(running.map(({ fileName }) => fileName))
  // A running download also has a file in the folder, which would otherwise appear twice.
  return [...running, ...rows.filter(({ fileName }) => !names.has(fileName))]
}

export const fileTypes = [
  { id: 'pdf', name: 'PDF' },
  { id: 'doc', name: 'Word' },
  { id: 'xls', name: 'Excel' },
  { id: 'ppt', name: 'PPT' },
  { id: 'other', name: '其他' },
]

/** An empty `types` matches all files. */
export function isOfType({ fileName }: LocalFileEntry, types: string[]): boolean {
  const suffix = getSuffixName(fileName)
  // Matches parts, so "docx" counts as "doc"; a suffix that contains no id is "other".
  const type = fileTypes.find(({ id }) => suffix.includes(id))?.id ?? 'other'
  return !types.length || types.includes(type)
}

export function progressText({ state, downloadedSize, totalSize }: LocalFileEntry): string {
  // Must come first: `readFolder` gives interrupted files equal sizes, so the next line would show
  // them as complete.
  if (state === 1) return '下载失败'
  if (state === 0 || downloadedSize === totalSize) return getFileSize(totalSize)
  return `${getFileSize(downloadedSize)} / ${getFileSize(totalSize)}`
}
