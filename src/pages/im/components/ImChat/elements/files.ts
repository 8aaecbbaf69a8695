import { addressOf } from '@/chat/addresses'
import type { ChatMessage } from '@/chat/records'
import { canShowSavedFile } from '@/shell/files'
import { urlWithoutLogin } from '@/shell/foreign-media'
import { useStore } from '@/store'

/** The file's address: on this phone if possible, otherwise that of the message. */
export function fileOf({ ID, local }: ChatMessage, url: unknown, suffix = ''): string {
  const savedFile = useStore().vIMFileMapping[ID + suffix] ?? ''
  return (suffix ? '' : local) || (canShowSavedFile(savedFile) && savedFile) || addressOf(url)
}

/** For images, sound and video; empty until the address can be used without the login. */
export const mediaOf = (...file: Parameters<typeof fileOf>): string => urlWithoutLogin(fileOf(...file))
