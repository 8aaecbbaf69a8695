import { initialsOf } from '@/chat/texts'
import type { Store } from '@/store'
import { fileAddress } from '@/utils/space'

/** The picture of whoever is logged in, and the letters that stand for it: the last two of a Chinese name, else the first. */
export function faceOf({ vUserInfo: { accountName }, vUserLogo }: Pick<Store, 'vUserInfo' | 'vUserLogo'>): { src: string; text: string } {
  return { src: vUserLogo && fileAddress(vUserLogo), text: initialsOf(accountName || '-') }
}
