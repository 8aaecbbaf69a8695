import { biometrics, type SoterMode } from '@/shell/biometrics'
import type { StoreKeys } from '@/store'

interface Caller extends Pick<StoreKeys, 'vEnrolledUsers' | 'vSoterMode'> {
  $d: HelperObject
}

const names = { facial: '面部识别', fingerPrint: '指纹解锁' }

const faults: Record<number, string> = {
  90001: '本设备不支持生物认证',
  90002: '用户未授权使用该生物认证接口',
  90003: '请求使用的生物认证方式不支持',
  90004: '未传入challenge或challenge长度过长（最长512字符）',
  90005: 'auth_content长度超过限制（最长42个字符）',
  90007: '内部错误',
  90008: '用户取消授权',
  90009: '识别失败',
  90010: '重试次数过多被冻结',
  90011: '用户未录入所选识别方式',
}

/** Login by face or fingerprint: the phone then sends the credential of the last password login. */
export const biometricLogins = {
  /** What the phone supports, the preferred mode first, and whether the user has set it up. */
  checkSoterEnrolled: biometrics.check,
  /** Returns 0 if the user was recognised, else an error code. */
  startSoterAuthentication: biometrics.authenticate,
  getErrorMsg4SoterAuthFail: (errCode: number): string => faults[errCode] ?? '未知原因',
  getSoterModeName: (mode?: SoterMode): string => (mode ? names[mode] : ''),
  /** Stores the encrypted credential; without one, deletes it. The latest login is the last entry. */
  updateEnrolledUserPsw(phone: string, credential: string | undefined, vm: Caller): void {
    const others = Object.entries(vm.vEnrolledUsers).filter(([other]) => other !== phone)
    vm.$d.setStore('vEnrolledUsers', Object.fromEntries([...others, [phone, { password: credential }]]))
  },
  /** The number that will most likely log in next. */
  lastPhone: ({ vEnrolledUsers: users }: Pick<Caller, 'vEnrolledUsers'>): string =>
    Object.keys(users).findLast((phone) => users[phone]?.password) ?? '',
  /** The number no longer belongs to its account: frees the biometric login for another one. */
  forgetEnrolledUser(phone: string, vm: Caller): void {
    biometricLogins.updateEnrolledUserPsw(phone, undefined, vm)
    if (vm.vSoterMode.phone === phone) vm.$d.setStore('vSoterMode', {})
  },
}
