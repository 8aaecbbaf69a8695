import { unheard } from '@/http/endpoints'
import { refusalOf } from '@/http/envelope'
import type { Page } from '@/shell/pages'
import type { StoreKeys } from '@/store'
import { crypto } from './crypto'
import { clearLogin } from './login'
import { sendSurely, tellUnsent } from './send-surely'
import { soter } from './soter'

interface Caller extends Pick<StoreKeys, 'vUserInfo'> {
  $d: HelperObject
  $page: Page
}

const quiet = { no500Tips: true, noUIFeedback: true }

/** The first rule that a password breaks. */
export function passwordFault(password = ''): string {
  if (password.length < 6 || password.length > 16) return '请输入6-16位的密码'
  return /\p{Script=Han}/u.test(password) ? '密码输入格式错误，请输入不包含中文的密码' : ''
}

const encryptStr = (text: string): string => crypto.aes.encrypt(text)

/** Every field as it travels. */
const encryptFields = <T extends Record<string, string>>(record: T): T =>
  Object.fromEntries(Object.entries(record).map(([name, value]) => [name, encryptStr(value)])) as T

/** What the pages around the account have in common. */
export const orgUtils = {
  ...soter,
  encryptStr,
  encryptFields,
  /** The same with the mark by which the server knows it. */
  encryptAuth: <T extends Record<string, string>>(record: T) => ({ ...encryptFields(record), encrypt: 2 }),
  /** Tells the user what is wrong. */
  notValidPhone(phone: string, { $d, $page }: Caller): boolean {
    if ($d.test.mobile2(phone)) return false
    $page.frame?.toast('手机号格式错误，请输入正确的11位手机号')
    return true
  },
  notValidPassword(password: string, { $page }: Caller): boolean {
    const fault = passwordFault(password)
    if (fault) $page.frame?.toast(fault)
    return Boolean(fault)
  },
  /**
   * Ends the login and opens `url`; `msg` true does it without a word and opens nothing.
   * With `onFail` the login lasts until the server has ended it; without, it ends here whatever the server says.
   */
  async logout(
    vm: Caller,
    msg: string | true = '退出成功',
    url = '/pages/bcenterbiz/login/index/index',
    onDone?: () => unknown,
    onFail?: (failure: unknown) => unknown,
  ): Promise<void> {
    try {
      await vm.$d.api.org.logout({}, [], onFail ? {} : quiet)
    } catch (failure) {
      if (onFail) return void onFail(failure)
    }
    clearLogin(vm.$d.setStore, vm.vUserInfo.accountId)
    vm.$d.setStore('vSigVo', undefined)
    vm.$d.setStore('vInAppImAction', 'logout')
    if (msg === true) onDone?.()
    else vm.$page.frame?.toast({ title: msg, url, callback: onDone })
  },
  /** Whether a change of the login has arrived, its answer being lost: the server then takes the new one. Rejects when not. */
  async isLogin(phone: string, password: string, { $d }: Pick<Caller, '$d'>): Promise<boolean> {
    await $d.api.org.validateCredentials(orgUtils.encryptAuth({ principal: phone, credentials: password }), [], unheard)
    return true
  },
  /** Sets a forgotten password and ends the login; `onDone` runs only then. */
  async resetPsw(phone: string, newPassword: string, smsCode: string, onDone: () => unknown, vm: Caller): Promise<void> {
    const fields = orgUtils.encryptAuth({ principal: phone, phone, vcode: smsCode, retrieve: newPassword })
    try {
      await sendSurely(
        () => vm.$d.api.org.resetPsw(fields, [], quiet),
        // A refusal stands: the password may have been the same before.
        async (failure) => !refusalOf(failure) && orgUtils.isLogin(phone, newPassword, vm),
      )
    } catch (failure) {
      return tellUnsent(vm.$page, failure)
    }
    await orgUtils.logout(vm, true, '', onDone)
  },
}
