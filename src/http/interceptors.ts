import { toast } from '@/shell/notices'
import { pages } from '@/shell/pages'
import type { HttpClient, Interceptor } from './client'
import { isEnvelope, isExpired } from './envelope'
import type { Session } from './session'

/** Defaults hold for what is `undefined` only. The fields stay, for whoever lists their names; so do empty places in lists. */
function withoutNulls<Answer>(answer: Answer): Answer {
  if (typeof answer !== 'object' || answer === null) return answer
  if (Array.isArray(answer)) answer.forEach(withoutNulls)
  else {
    const fields = answer as Record<string, unknown>
    for (const name in fields) {
      if (fields[name] === null) fields[name] = undefined
      else withoutNulls(fields[name])
    }
  }
  return answer
}

/** Makes the plain client the one that speaks to the platform: its login on the way out, its envelope on the way back. */
export function installInterceptors(http: HttpClient, session: Session): void {
  http.setConfig({ loadingText: '努力加载中~', loadingTime: 800 })
  const request: Interceptor['request'] = (record) => {
    record.page ??= pages.stack.at(-1)
    if (!/\/mobile_auth|\/vcodes/.test(record.url)) record.header = { ...record.header, Cookie: session.cookie }
    return record
  }
  const response: Interceptor['response'] = (answer, { url, header, page }, settings) => {
    if (settings.originalData) return answer
    if (!isEnvelope(answer)) throw { errMsg: 'request:fail unreadable answer' }
    const { code, msg, data } = answer
    if (code === 0) return settings.asList && !data ? [] : settings.asItCame ? data : withoutNulls(data)
    console.warn(`${url.split('?')[0]}: ${code} ${msg}`)
    if (isExpired(code)) {
      if (!url.includes('/mobile_auth') && !settings.notLogin) session.expire(header?.Cookie)
    } else if (code === 500) {
      if (!settings.no500Tips) toast(msg)
      if (settings.toErrPage && page?.isTop) {
        void pages.redirect('/pages/common/tips', { msg, mode: settings.errMode, autoBack: settings.autoBack })
      }
    } else if (code === 400 || code === 405) {
      toast(msg)
      if (code === 405) page?.after(1500, () => page.leave())
    }
    throw answer
  }
  http.interceptor = { request, response }
}
