export type PhoneKind = 'android' | 'ios' | undefined

export function detectPhone(agent: string): PhoneKind {
  if (/Android|Adr/.test(agent)) return 'android'
  return /\(i[^;]+;.*CPU.+Mac OS X/.test(agent) ? 'ios' : undefined
}

/** These browsers can't open other apps. */
export function isInWeixinOrQQ(agent: string): boolean {
  const phone = detectPhone(agent)
  const text = agent.toLowerCase()
  if (!phone) return false
  return text.includes('micromessenger') || (text.includes(' qq') && (phone === 'ios' || text.includes('mqqbrowser')))
}

/**
 * The address that opens the meeting in the installed app. On Android, `product` is its URL scheme; without a valid one the result is
 * empty.
 */
export function buildJoinAddress(phone: PhoneKind, meetingId: string, product: string | undefined, webRoot: string): string {
  const id = encodeURIComponent(meetingId)
  if (phone === 'ios') {
    const [root, ...rest] = webRoot.split('kolt_web')
    return `${rest.length ? root!.replace(/^http:/, 'https:') : ''}app/joinmeeting.html?id=${id}`
  }
  const scheme = product?.trim() ?? ''
  return phone && /^[a-z][a-z\d+.-]*$/i.test(scheme) && !/^(javascript|data|vbscript|file|blob)$/i.test(scheme)
    ? `${scheme}://joinmeeting?id=${id}`
    : ''
}

export const isWebAddress = (address: string | undefined): address is string => /^https?:\/\//i.test(address ?? '')
