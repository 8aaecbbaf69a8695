import { dEnv } from '@/edition'
import { addressKind } from '@/shell/addresses'
import { withLogin } from '@/utils/space'

/** The address of a message's file: on our file server or at a safe address of another host; else empty. */
export function addressOf(url: unknown): string {
  if (typeof url !== 'string') return ''
  const address = url.startsWith('/space/') ? dEnv.BASE_URL + url : url
  const kind = /^https?:\/\/[^/]/i.test(address) ? addressKind(address) : undefined
  if (kind === 'file') return withLogin(new URL(address).href)
  return kind === 'outside' && /^https:/i.test(address) ? address : ''
}
