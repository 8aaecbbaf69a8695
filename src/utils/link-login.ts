import type { AccountInfo } from '@/http/groups/org'

interface Caller {
  $d: HelperObject
  readonly vUserInfo: AccountInfo
}

/** Logs in with the token that a link from outside has brought. What belonged to somebody else before does not stay. */
export async function enterByLink({ $d, vUserInfo }: Caller, token: string): Promise<void> {
  const fields = { principal: token, credentials: '', authtype: 3, rememberMe: true, encrypt: 0, t: Date.now() }
  const account = await $d.api.org.authJWT<AccountInfo>(fields, [], { no500Tips: true, timeout: 10_000 })
  if (account.accountId !== vUserInfo.accountId) {
    $d.setStore('vUnits', undefined)
    $d.setStore('vCurrentUnit', undefined)
    $d.setStore('vSigVo', undefined)
  }
  $d.setStore('vJWT', account.attributes?.JWT)
  $d.setStore('vJSESSIONID', account.attributes?.JSESSIONID)
  $d.setStore('vUserInfo', { ...account, visiteMode: 'webview' })
}
