import { watch } from 'vue'
import { updateCookies } from '@/shell/network'
import { notices, toast } from '@/shell/notices'
import { pages } from '@/shell/pages'
import { linkedPage } from '@/shell/system'
import { clearLogin } from '@/utils/login'
import { loginByLink } from './common'
import type { CallStore } from './host'

const loginPage = 'pages/bcenterbiz/login/index/index'
const loginIsOpen = () => pages.stack.some(({ route }) => route === loginPage)

/** Empty without a login. */
export function cookieOf({ vJWT, vJSESSIONID, vUserInfo }: Pick<CallStore, 'vJWT' | 'vJSESSIONID' | 'vUserInfo'>): string {
  return vJWT ? `JSESSIONID=${vJSESSIONID ?? ''}; JWT=${vJWT}; mobile=${vUserInfo.attributes?.phone ?? ''}` : ''
}

/** The login that calls carry, and its one end when the server no longer takes it. */
export class Session {
  private ended = false

  constructor(private store: CallStore) {
    watch(
      () => store.vJWT,
      (token) => token && (this.ended = false),
      { flush: 'sync' },
    )
    // Pictures and uploads may come before the next call.
    watch(() => this.cookie, updateCookies)
    // Whoever leaves the login page without a login gets it offered again, but not by the page that shows again and loads.
    watch(loginIsOpen, (open) => open || setTimeout(() => (this.ended = false), 1000))
  }

  get cookie(): string {
    return cookieOf(this.store)
  }

  get byLink(): object {
    return loginByLink(this.store)
  }

  /** Takes the cookie of the refused call: an answer to an older login says nothing about the present one. */
  expire(cookie: string | undefined): void {
    if (cookie !== this.cookie || this.ended || loginIsOpen()) return
    this.ended = true
    toast('登录过期，请重新登录')
    const { store } = this
    clearLogin(store.setStore, store)
    const offerLogin = () => {
      if (store.vJWT || loginIsOpen()) return
      // What the user is being asked belongs to the page on which it was asked.
      if (notices.dialogs.length) return void setTimeout(offerLogin, 500)
      // Whoever came by a link may have no password.
      const query = { fromPage: linkedPage.get() ? 'outer_chain' : undefined }
      // Without a connection the page may not load; the next refused call then offers it again.
      pages.open(`/${loginPage}`, query, { force: true }).catch(() => (this.ended = false))
    }
    setTimeout(offerLogin, 1500)
  }

  /** Whether the user knows that the login of a refused call has ended, so that the page needs no word of its own. */
  hasToldEnd(cookie: string | undefined): boolean {
    const isOlder = cookie !== undefined && cookie !== this.cookie
    return isOlder || (this.ended && !loginIsOpen())
  }
}
