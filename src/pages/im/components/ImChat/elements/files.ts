import { addressOf } from '@/chat/addresses'
import type { ChatMessage } from '@/chat/records'
import { isSavedShown } from '@/shell/files'
import { withoutLogin } from '@/shell/foreign-media'
import { useStore } from '@/store'

/** The file's address: on this phone if possible, otherwise that of the message. */
export function fileOf({ ID, local }: ChatMessage, url: unknown, suffix = ''): string {
  const savedFile = useStore().vIMFileMapping[ID + suffix] ?? ''
  return (suffix ? '' : local) || (isSavedShown(savedFile) && savedFile) || addressOf(url)
}

/** For images, sound and video; empty until the address can be used without the login. */
export const mediaOf = (...file: Parameters<typeof fileOf>): string => withoutLogin(fileOf(...file))
