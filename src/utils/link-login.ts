import type { NextPage } from '@/pages/bcenterbiz/login/index/open'
import type { ComponentCustomProperties } from 'vue'
import { platform } from '@/http/common'
import { ApiError, serverMessageOf } from '@/http/envelope'
import type { AccountInfo } from '@/http/groups/org'
import { cookieOf } from '@/http/session'
import { writeCookies } from '@/shell/network'
import { dialog, toast } from '@/shell/notices'
import { pages } from '@/shell/pages'

type Caller = Pick<ComponentCustomProperties, '$d' | 'vJWT' | 'vJSESSIONID' | 'vUserInfo'>

/**
 * Logs in with the token that a link from outside has brought. One that has run out changes nothing: the page that the link leads to
 * finds out whether somebody is logged in. Nobody is logged out by a link without being asked: whoever stays gets the home page, and
 * this rejects.
 */
export async function enterByLink(caller: Caller, token: string): Promise<void> {
  const { $d, vJWT, vUserInfo } = caller
  const fields = { principal: token, credentials: '', authtype: 3, rememberMe: true, encrypt: 0, t: Date.now() }
  const account = await $d.api.org.authJWT(fields, [], { no500Tips: true, notLogin: true, timeout: 10_000 }).catch((failure) => {
    if (!serverMessageOf(failure)) throw failure
  })
  if (!account) return
  if (vJWT && account.accountId !== vUserInfo.accountId) {
    // The server has set the new login already: other tabs, and whatever goes out next, go on with the present one.
    writeCookies(cookieOf(caller))
    if (!(await mayReplace(vUserInfo, account))) {
      await pages.relaunch(pages.home())
      throw new Error('The login of the link was declined')
    }
  }
  // Whoever had no login may not know whose link it is.
  if (!vJWT) toast(`已登录${account.accountName}的账号`, 4000)
  takeAccount($d, account)
}

/** The login of whoever came by a link. */
export function takeAccount({ setStore }: HelperObject, account: AccountInfo): void {
  setStore('vJWT', account.attributes?.JWT)
  setStore('vJSESSIONID', account.attributes?.JSESSIONID)
  setStore('vUserInfo', { ...account, visiteMode: 'webview' })
}

const mayReplace = (present: AccountInfo, next: AccountInfo) =>
  dialog({
    title: '切换账号',
    content: `此链接将登录${next.accountName}的账号，并退出当前的${present.accountName}。`,
    confirmText: '切换账号',
    cancelText: '不切换',
  })

/**
 * Whoever comes by a link of the platform has to be logged in: if not, the login takes the place of the page and leads back
 * to it. Without an answer nobody knows; the page then says so itself.
 */
export async function requireLogin(
  { $d, $page, $pages }: Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>,
  url: string,
): Promise<boolean> {
  $page.state.checkingLogin = true
  try {
    await $d.api.org.authinfo({ systemid: platform }, [], { no500Tips: true, notLogin: true })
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
