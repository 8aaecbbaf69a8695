import { dEnv } from '@/edition'
import { addressKind } from '@/shell/addresses'
import { withLogin } from '@/utils/space'

/** Where a file of a message lies: in our file space or at a safe address of another host, else nowhere. */
export function addressOf(url: unknown): string {
  if (typeof url !== 'string') return ''
  const address = url.startsWith('/space/') ? dEnv.BASE_URL + url : url
  const place = /^https?:\/\/[^/]/i.test(address) ? addressKind(address) : undefined
  if (place === 'file') return withLogin(new URL(address).href)
  return place === 'outside' && /^https:/i.test(address) ? address : ''
}
