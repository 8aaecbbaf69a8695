import { quiet, background } from '@/http/endpoints'
import { ApiError, codes } from '@/http/envelope'
import { showToast, toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import type { StoreKeys } from '@/store'
import { test } from './checks'
import { crypto } from './crypto'
import { clearLogin } from './login'
import { submitOnce } from '@/submit/submit-once'
import { biometricLogins } from './biometric-logins'

interface Caller extends Pick<StoreKeys, 'vUserInfo' | 'vJWT'> {
  $d: HelperObject
  $page: Page
}

/** The message about the first broken rule, if any. */
export function passwordFault(password = ''): string {
  if (password.length < 6 || password.length > 16) return '请输入6-16位的密码'
  return /\p{Script=Han}/u.test(password) ? '密码输入格式错误，请输入不包含中文的密码' : ''
}

const encryptStr = (text: string): string => crypto.aes.encrypt(text)

/** Encrypts every field for the request. */
const encryptFields = <T extends Record<string, string>>(record: T): T =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, encryptStr(value)])) as T

function forgetLogin(caller: Caller): void {
  const { setStore } = caller.$d
  clearLogin(setStore, caller)
  setStore('vSigVo', undefined)
  // The market needs no login: the next user must not see this.
  setStore('vmHistorySearch', {})
}

/** Shared by the pages for login and account. */
export const orgUtils = {
  ...biometricLogins,
  encryptStr,
  encryptFields,
  /** Also adds the flag for encrypted fields. */
  encryptAuth: <T extends Record<string, string>>(record: T) => ({ ...encryptFields(record), encrypt: 2 }),
  /** Shows a message if it isn't valid. */
  notValidPhone(phone: string): boolean {
    if (test.mobile2(phone)) return false
    toast('手机号格式错误，请输入正确的11位手机号')
    return true
  },
  notValidPassword(password: string): boolean {
    const fault = passwordFault(password)
    if (fault) toast(fault)
    return Boolean(fault)
  },
  /** Logs out. If the request fails, the user stays logged in. */
  async logout(vm: Caller, msg = '退出成功', url = '/pages/bcenterbiz/login/index/index'): Promise<void> {
    await vm.$d.api.org.logout({})
    forgetLogin(vm)
    showToast({ title: msg, type: 'success' })
    await vm.$d.route(url)
  },
  /** Logs out without a message. A login made in the meantime stays. */
  async logoutQuietly(vm: Caller): Promise<void> {
    const { vJWT } = vm
    await vm.$d.api.org.logout({}, [], background)
    if (vm.vJWT === vJWT) forgetLogin(vm)
  },
  /** For a login that is no longer valid: removes it from the app even if the request fails. */
  async endLogin(vm: Caller): Promise<void> {
    const { vJWT } = vm
    await vm.$d.api.org.logout({}, [], quiet).catch(() => {})
    if (vm.vJWT === vJWT) forgetLogin(vm)
  },
  /** Whether the server accepts the password; after a change without a response, this shows which one is valid. */
  async isPasswordAccepted(phone: string, password: string, { $d }: Pick<Caller, '$d'>, options = background): Promise<boolean> {
    try {
      await $d.api.org.validateCredentials(orgUtils.encryptAuth({ principal: phone, credentials: password }), [], options)
      return true
    } catch (failure) {
      if (failure instanceof ApiError && failure.response.code === codes.serverError) return false
      throw failure
    }
  },
  /** Sets a new password, which ends the login. */
  resetPsw(phone: string, newPassword: string, smsCode: string, vm: Caller): Promise<boolean> {
    const fields = orgUtils.encryptAuth({ principal: phone, phone, vcode: smsCode, retrieve: newPassword })
    return submitOnce(vm.$page, () => vm.$d.api.org.resetPsw(fields, [], quiet), {
      // `isPasswordAccepted` needs a login.
      ...(vm.vJWT && { idempotent: true, readBack: () => orgUtils.isPasswordAccepted(phone, newPassword, vm) }),
      where: '账号密码登录',
      stored: () => orgUtils.endLogin(vm),
    })
  },
}
