import { addressOf } from '@/chat/addresses'
import type { ChatMessage } from '@/chat/records'
import { isSavedShown } from '@/shell/files'
import { withoutLogin } from '@/shell/foreign-media'
import { useStore } from '@/store'

/** What lies on this phone comes before what the message names. */
export function fileOf({ ID, local }: ChatMessage, url: unknown, suffix = ''): string {
  const savedFile = useStore().vIMFileMapping[ID + suffix] ?? ''
  return (suffix ? '' : local) || (isSavedShown(savedFile) && savedFile) || addressOf(url)
}

/** The same for what is shown or played here; it may come a moment later. */
export const mediaOf = (...file: Parameters<typeof fileOf>): string => withoutLogin(fileOf(...file))
