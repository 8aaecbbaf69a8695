import { addressOf } from '@/chat/addresses'
import type { ChatMessage } from '@/chat/records'
import { withoutLogin } from '@/shell/foreign-media'
import { download } from '@/shell/network'
import { hideLoading, showLoading, toast } from '@/shell/notices'
import { useStore } from '@/store'
import { showFile } from '@/utils/downloads'

/** What lies on this phone comes before what the message names. */
export function fileOf({ ID, local }: ChatMessage, url: unknown, part = ''): string {
  return (part ? '' : local) || useStore().vIMFileMapping[ID + part] || addressOf(url)
}

/** The same for what is shown or played here; it may come a moment later. */
export const mediaOf = (...file: Parameters<typeof fileOf>): string => withoutLogin(fileOf(...file))

/** Fetches a file and opens it with what the phone has for it; one that `isHere` needs no veil. */
export async function openFrom(url: string, name: string, isHere = false): Promise<void> {
  if (!isHere) showLoading('加载中')
  const answer = await download({ url }).catch(() => undefined)
  hideLoading()
  if (answer?.statusCode !== 200) return toast('文件没有下载成功，请重试')
  await showFile(answer.file, name)
}
