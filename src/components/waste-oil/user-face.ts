import { dEnv } from '@/edition'
import type { Store } from '@/store'

/** The picture of whoever is logged in, and the letters that stand for it: the last two of a Chinese name, else the first. */
export function faceOf({ vUserInfo: { attributes, accountName } }: Pick<Store, 'vUserInfo'>): { src: string; text: string } {
  const logo = attributes?.mainIdentity?.orgPerson?.logoResource
  const name = accountName || '-'
  return {
    src: logo ? `${dEnv.BASE_URL}/space/${encodeURIComponent(logo)}` : '',
    text: /^[\u4e00-\u9fa5]/.test(name) ? name.slice(-2) : name.slice(0, 1),
  }
}
