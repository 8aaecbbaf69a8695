import { toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import type { CallSettings, HttpClient, Interceptor } from './client'
import { ApiError, codes, envelopeIn, isExpired, recordDeleted, withMessage, type ServerEnvelope } from './envelope'
import type { Session } from './session'
import { normalize } from './normalize'

/** Reports a refusal to the user; returns `false` if the caller has to do so. */
function reportRefusal(
  { code, msg }: ServerEnvelope,
  { no500Tips, notLogin, toErrPage, errMode, autoBack }: CallSettings,
  page?: Page,
): boolean {
  if (code === codes.serverError && toErrPage) {
    if (page?.isTop) void pages.redirect('/pages/common/tips', { msg, mode: errMode, autoBack })
    return true
  }
  if (code === codes.forbidden ? notLogin : no500Tips || (code !== codes.badRequest && code !== codes.serverError)) return false
  toast(msg)
  if (code === codes.forbidden) page?.after(1500, () => page.isTop && page.leave())
  return true
}

/** Adds the platform's login to requests, and reads the envelopes of its responses. */
export function installInterceptors(http: HttpClient, session: Session): void {
  http.setConfig({ loadingText: '努力加载中~', loadingTime: 800 })
  const request: Interceptor['request'] = (record) => {
    record.page ??= pages.stack.at(-1)
    // A login request carries no login, only the session that the server may have started in this browser.
    const cookie = record.url.includes('/mobile_auth') ? '' : session.cookie
    if (!record.url.includes('/vcodes')) record.header = { ...record.header, Cookie: cookie }
    return record
  }
  const response: Interceptor['response'] = (content, { url, header, page }, settings) => {
    if (settings.originalData) return content
    const envelope = envelopeIn(content)
    if (!envelope) throw { errMsg: 'request:fail unreadable answer' }
    const { data } = envelope
    const isDeleted = settings.asRecord && envelope.code === 0 && !data
    if (envelope.code === 0 && !isDeleted) return settings.asList && !data ? [] : normalize(data, settings.asReceived)
    const refusal = isDeleted ? recordDeleted : withMessage(envelope)
    const { code } = refusal
    console.warn(`${url.split('?')[0]}: ${code} ${refusal.msg}`)
    if (!isExpired(code)) throw new ApiError(refusal, reportRefusal(refusal, settings, page))
    if (url.includes('/mobile_auth') || settings.notLogin) throw new ApiError(refusal)
    session.expire(header?.Cookie)
    throw new ApiError(refusal, session.hasReportedExpiry(header?.Cookie))
  }
  http.interceptor = { request, response }
}
