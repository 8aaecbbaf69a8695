import type { Store } from '@/store'
import { fileAddress } from '@/utils/space'

/** The picture of whoever is logged in, and the letters that stand for it: the last two of a Chinese name, else the first. */
export function faceOf({ vUserInfo: { accountName }, vUserLogo }: Pick<Store, 'vUserInfo' | 'vUserLogo'>): { src: string; text: string } {
  const name = accountName || '-'
  return {
    src: vUserLogo && fileAddress(vUserLogo),
    text: /^[\u4e00-\u9fa5]/.test(name) ? name.slice(-2) : name.slice(0, 1),
  }
}
