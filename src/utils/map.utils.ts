import { locate, getLocationPermission } from '@/shell/location'
import { openSettings } from '@/shell/device'
import { dialog } from '@/shell/notices'
import { system } from '@/shell/system'

export const wholeCountry = '100000'

/** Whether an area is inside another one. Compares the codes down to the city: a district counts as its whole city. */
export function judgeRangeByAdcode(area: string | number | undefined, range: string | number | undefined = wholeCountry): boolean {
  const [inner, outer] = [String(area ?? ''), String(range)]
  if (!inner) return false
  if (outer === wholeCountry) return true
  return inner.slice(0, 2) === outer.slice(0, 2) && ['00', inner.slice(2, 4)].includes(outer.slice(2, 4))
}

export interface LocationPrompt {
  title: string
  content: string
  /** The page of the phone's settings where the user can fix it. iOS doesn't let apps open it. */
  settings?: 'location' | 'app'
}

/** What the user can do if the position wasn't found; `undefined` for a failure that the user can't fix. */
export function locationPrompt(errMsg = '', platform: string = system.platform): LocationPrompt | undefined {
  const has = (...phrases: string[]) => phrases.some((phrase) => errMsg.includes(phrase))
  const isIos = platform === 'ios'
  if (has('定位服务没有开启', 'Location Services No Enabled')) {
    const instructions = isIos ? '前往“设置->隐私->定位服务”' : ''
    return {
      title: '定位服务已关闭',
      content: `为确保定位服务正常使用，请您${instructions}打开系统的定位服务。`,
      settings: isIos ? undefined : 'location',
    }
  }
  if (has('权限验证失败', '获取定位权限失败')) {
    const instructions = isIos ? '您需要在“设置->隐私->定位服务”中打开当前App的定位权限。' : '您需要对APP开放定位权限，才可以正常使用App。'
    return { title: '获取定位权限失败', content: `APP已经被用户拒绝使用定位权限，${instructions}`, settings: isIos ? undefined : 'app' }
  }
  return undefined
}

export const locationFailureText = (errMsg: string): string => (/\p{Script=Han}/u.test(errMsg) ? errMsg : '没有查到位置，请检查网络后重试')

/** Explains why there is no position and offers to open the settings. Returns `false` if the user can't fix it. */
export async function explainLocationFailure(errMsg?: string): Promise<boolean> {
  const prompt = locationPrompt(errMsg)
  if (!prompt) return false
  const { settings, ...texts } = prompt
  const isConfirmed = await dialog({ ...texts, showCancel: Boolean(settings), confirmText: settings ? '去设置' : '确认' })
  if (isConfirmed && settings) await openSettings(settings)
  return true
}

/** Makes the system ask for the location permission, unless the user has already decided. */
export const locationPermission = {
  /** iOS asks when the app requests the position; `true` prevents that request. */
  lock: false,
  async hasPermission(): Promise<void> {
    if (system.platform !== 'ios') await this.checkPermission4Android()
    else if ((await getLocationPermission()) !== 'granted') this.requestPermission4Ios()
  },
  /** Returns 1 if allowed, else 0. */
  async checkPermission4Android(): Promise<number> {
    if ((await getLocationPermission()) === 'prompt') await locate().catch(() => {})
    return Number((await getLocationPermission()) === 'granted')
  },
  requestPermission4Ios(): void {
    if (!this.lock) void locate().catch(() => {})
  },
}
