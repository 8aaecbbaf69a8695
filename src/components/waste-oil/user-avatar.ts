import { initialsOf } from '@/chat/texts'
import type { Store } from '@/store'
import { fileAddress } from '@/utils/space'

/** The logged-in user's picture, and the initials shown without one: the last two characters of a Chinese name, otherwise the first. */
export function avatarOf({ vUserInfo: { accountName }, vUserLogo }: Pick<Store, 'vUserInfo' | 'vUserLogo'>): { src: string; text: string } {
  return { src: vUserLogo && fileAddress(vUserLogo), text: initialsOf(accountName || '-') }
}
