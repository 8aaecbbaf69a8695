import { addressOf } from '@/chat/addresses'
import type { ChatMessage } from '@/chat/records'
import { openFile } from '@/shell/files'
import { download } from '@/shell/network'
import { hideLoading, showLoading, toast } from '@/shell/notices'
import { useStore } from '@/store'

/** What lies on this phone comes before what the message names. */
export function fileOf({ ID, local }: ChatMessage, url: unknown, part = ''): string {
  return (part ? '' : local) || useStore().vIMFileMapping[ID + part] || addressOf(url)
}

const longest = 155

/** The size at which a picture is drawn; nothing as long as its own is not known. */
export function boxOf(width: number, height: number): { width: string; height: string } | undefined {
  if (!width || !height) return undefined
  const scale = longest / Math.max(width, height)
  return { width: `${width * scale}px`, height: `${height * scale}px` }
}

const kinds: Record<string, string> = { pdf: 'pdf', doc: 'word', docx: 'word', xls: 'xls', xlsx: 'xls', ppt: 'ppt', pptx: 'ppt' }
export const endingOf = (name: string): string => name.split('.').at(-1)!

/** The picture for a kind of file. */
export const pictureOf = (type: unknown): string =>
  `/static/img/${(typeof type === 'string' && new Map(Object.entries(kinds)).get(type.toLowerCase())) || 'other'}.svg`

export function sizeText(bytes: unknown): string {
  const size = (Number(bytes) || 0) / 1024
  return size < 1024 ? `${size.toFixed(2)}KB` : `${(size / 1024).toFixed(2)}MB`
}

/** A file of the file space, as a message names it. */
export interface SpaceFile {
  id?: string
  fileName?: string
  fileType?: string
  fileSize?: number
}

/** Others write it: what can't be read counts as an empty record. */
export function spaceFileOf(extension = ''): SpaceFile {
  try {
    const record: unknown = JSON.parse(extension || '{}')
    return typeof record === 'object' && record ? record : {}
  } catch {
    return {}
  }
}

/** Fetches a file and opens it with what the phone has for it; one that `isHere` needs no veil. */
export async function openFrom(url: string, name: string, isHere = false): Promise<void> {
  if (!isHere) showLoading('加载中')
  const answer = await download({ url }).catch(() => undefined)
  hideLoading()
  if (answer?.statusCode !== 200) return toast('文件没有下载成功，请重试')
  await openFile(answer.file, name).catch(() => toast(`没有合适的应用打开文件：${name}`))
}
