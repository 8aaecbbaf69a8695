import type { NextPage } from '@/pages/bcenterbiz/login/index/open'
import type { ComponentCustomProperties } from 'vue'
import { platformSystemid } from '@/http/common'
import { ApiError, serverMessageOf } from '@/http/envelope'
import type { AccountInfo } from '@/http/groups/org'
import { cookieOf } from '@/http/session'
import { writeCookies } from '@/shell/network'
import { dialog, toast } from '@/shell/notices'
import { pages } from '@/shell/pages'

type Caller = Pick<ComponentCustomProperties, '$d' | 'vJWT' | 'vJSESSIONID' | 'vUserInfo'>

/**
 * Logs in with the token of an external link. An expired one changes nothing: the opened page checks itself whether the user is logged in.
 * Before a link replaces the login of another account, the user is asked; if they decline, the home page opens and this rejects.
 */
export async function logInByLink(caller: Caller, token: string): Promise<void> {
  const { $d, vJWT, vUserInfo } = caller
  const fields = { principal: token, credentials: '', authtype: 3, rememberMe: true, encrypt: 0, t: Date.now() }
  const account = await $d.api.org.authJWT(fields, [], { no500Tips: true, notLogin: true, timeout: 10_000 }).catch((failure) => {
    if (!serverMessageOf(failure)) throw failure
  })
  if (!account) return
  if (vJWT && account.accountId !== vUserInfo.accountId) {
    // The server has already set the new login's cookies. Other tabs and the next requests must use the present login.
    writeCookies(cookieOf(caller))
    if (!(await confirmReplacement(vUserInfo, account))) {
      await pages.relaunch(pages.home())
      throw new Error('The login of the link was declined')
    }
  }
  // Without a previous login, the user may not know the account.
  if (!vJWT) toast(`已登录${account.accountName}的账号`, 4000)
  storeLogin($d, account)
}

/** Stores the login of a user who came by a link. */
export function storeLogin({ setStore }: HelperObject, account: AccountInfo): void {
  setStore('vJWT', account.attributes?.JWT)
  setStore('vJSESSIONID', account.attributes?.JSESSIONID)
  setStore('vUserInfo', { ...account, visiteMode: 'webview' })
}

const confirmReplacement = (present: AccountInfo, next: AccountInfo) =>
  dialog({
    title: '切换账号',
    content: `此链接将登录${next.accountName}的账号，并退出当前的${present.accountName}。`,
    confirmText: '切换账号',
    cancelText: '不切换',
  })

/**
 * Checks the login of a user who came by a link of the platform. Without one, the login page replaces the page and returns to it. Without a
 * response, this returns `true`, and the page reports the failure itself.
 */
export async function requireLogin(
  { $d, $page, $pages }: Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>,
  url: string,
): Promise<boolean> {
  $page.state.checkingLogin = true
  try {
    await $d.api.org.authinfo({ systemid: platformSystemid }, [], { no500Tips: true, notLogin: true })
  } catch (failure) {
    if (failure instanceof ApiError && failure.response.code !== undefined) {
      const routeAfterLogin: NextPage = { url, params: $page.query }
      void $pages.redirect('/pages/bcenterbiz/login/index/index', { fromPage: 'outer_chain', routeAfterLogin })
      return false
    }
  }
  $page.state.checkingLogin = false
  return true
}
