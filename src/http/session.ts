import { watch } from 'vue'
import { updateCookies } from '@/shell/network'
import { notices, toast } from '@/shell/notices'
import { pages } from '@/shell/pages'
import { linkedPage } from '@/shell/system'
import { clearLogin } from '@/utils/login'
import { loginByLink } from './common'
import type { CallStore } from './host'

const loginPage = 'pages/bcenterbiz/login/index/index'
const isLoginOpen = () => pages.stack.some(({ route }) => route === loginPage)

/** Empty without a login. */
export function cookieOf({ vJWT, vJSESSIONID, vUserInfo }: Pick<CallStore, 'vJWT' | 'vJSESSIONID' | 'vUserInfo'>): string {
  return vJWT ? `JSESSIONID=${vJSESSIONID ?? ''}; JWT=${vJWT}; mobile=${vUserInfo.attributes?.phone ?? ''}` : ''
}

/** The login for requests. Ends it once when the server no longer accepts it. */
export class Session {
  private hasEnded = false

  constructor(private store: CallStore) {
    watch(
      () => store.vJWT,
      (token) => token && (this.hasEnded = false),
      { flush: 'sync' },
    )
    // Pictures and uploads may need the cookies before the next call.
    watch(() => this.cookie, updateCookies)
    // After the user has left the login page without a login, the next refused request opens it again. The delay excludes the requests of
    // the page that reappears.
    watch(isLoginOpen, (open) => open || setTimeout(() => (this.hasEnded = false), 1000))
  }

  get cookie(): string {
    return cookieOf(this.store)
  }

  get byLink(): object {
    return loginByLink(this.store)
  }

  /** `cookie` is that of the refused request: if it contains an older login, the current one may be valid. */
  expire(cookie: string | undefined): void {
    if (cookie !== this.cookie || this.hasEnded || isLoginOpen()) return
    this.hasEnded = true
    toast('登录过期，请重新登录')
    const { store } = this
    clearLogin(store.setStore, store)
    const offerLogin = () => {
      if (store.vJWT || isLoginOpen()) return
      // An open dialog belongs to the page below it, so the login waits.
      if (notices.dialogs.length) return void setTimeout(offerLogin, 500)
      // Users who came by a link may have no password.
      const query = { fromPage: linkedPage.get() ? 'outer_chain' : undefined }
      // Without a connection the page may not load; the next refused request opens it again.
      pages.open(`/${loginPage}`, query, { force: true }).catch(() => (this.hasEnded = false))
    }
    setTimeout(offerLogin, 1500)
  }

  /** Whether the user knows that the login of a refused request has expired, so that the page needn't report it. */
  hasReportedExpiry(cookie: string | undefined): boolean {
    const isOlder = cookie !== undefined && cookie !== this.cookie
    return isOlder || (this.hasEnded && !isLoginOpen())
  }
}
