import { Browser } from '@capacitor/browser'
import { Clipboard } from '@capacitor/clipboard'
import { registerPlugin } from '@capacitor/core'
import { Haptics, ImpactStyle } from '@capacitor/haptics'
import { Share } from '@capacitor/share'
import { opensWithLogin } from './addresses'
import { dialog, toast } from './notices'
import { getBrowserType, isNative } from './system'
import { redirectPageUrl, ensureWorker } from './worker'

/** iPhone browsers open windows and copy only during the tap's event, whatever `userActivation` says: later, another tap is needed. */
export const needsNewTap = (): boolean => navigator.vendor.startsWith('Apple') && !window.event

/** Copies a text; rejects when the browser forbids it. */
export async function copyText(text: string): Promise<void> {
  if (!isNative && needsNewTap()) await dialog({ content: '链接已准备好', confirmText: '复制', showCancel: false })
  await Clipboard.write({ string: text })
}

export function vibrate(): void {
  void Haptics.impact({ style: ImpactStyle.Light }).catch(() => {})
}

/**
 * An extension or a second number begins with 转, with a letter or separator after seven digits, or with any other character after eleven,
 * in 400 and 800 numbers after ten. Numbers with a country code are longer.
 */
const numberEnd = /(?<=\d\s*)转|(?<=(?:\d\D*){7})[\p{L}/、,，;；]|(?<=^(?!\D*(?:00|\+))\D*(?:\d\D*){11,})\D|(?<=^\D*[48]00(?:\D*\d){7})\D/u

export function makePhoneCall(phone?: string | null): void {
  if (!phone) return toast('未获取到联系方式')
  openApp(`tel:${phone.split(numberEnd)[0]!.replace(/[^\d+*#-]/g, '')}`)
}

export async function openOutside(address: string): Promise<void> {
  const { protocol, href } = new URL(address, location.href)
  if (protocol !== 'https:' && protocol !== 'http:') throw new Error('无法打开此链接')
  if (isNative) return Browser.open({ url: address })
  const isOwnPage = opensWithLogin(href)
  // Browsers in chat apps open no second window. The timer lets the caller's submit end first: otherwise the browser would ask whether to
  // leave the page.
  if (getBrowserType() !== 'NORMAL') {
    const target = !isOwnPage && (await ensureWorker()) ? redirectPageUrl(href) : href
    return void setTimeout(() => location.assign(target))
  }
  // Browsers open windows only at a tap and for some seconds after it.
  const needsTap = needsNewTap() || navigator.userActivation?.isActive === false
  if (needsTap && !(await dialog({ content: '链接已准备好', confirmText: '打开' }))) return
  if (isOwnPage) return void window.open(href, '_blank', 'noopener')
  const newWindow = window.open('', '_blank')
  if (!newWindow) return toast('浏览器拦截了新窗口，请允许后重试')
  newWindow.opener = null
  newWindow.location.replace((await ensureWorker()) ? redirectPageUrl(href) : href)
}

/** Another app is being opened, which the browser treats like leaving the page. */
export let isCallingApp = false

/** Opens another app by its URL scheme; without that app nothing happens. */
export function openApp(address: string): void {
  isCallingApp = true
  location.href = address
  setTimeout(() => (isCallingApp = false))
}

/** Shares a link with the system's share sheet; `false` if there is none. */
export async function shareLink(link: { title?: string; text: string; url: string }): Promise<boolean> {
  if (!(await Share.canShare()).value) return false
  // Closing the share sheet isn't a failure.
  await Share.share(link).catch(() => {})
  return true
}

export function hideKeyboard(): void {
  ;(document.activeElement as HTMLElement | null)?.blur?.()
}

interface SettingsPlugin {
  open(options: { page: 'system' | 'app' | 'location' }): Promise<void>
  checkPermissions(): Promise<{ location: PermissionState }>
}

const settings = registerPlugin<SettingsPlugin>('DeviceSettings')

/** Opens the phone's settings, or this app's page in them; a browser can't. */
export async function openSettings(page: 'system' | 'app' | 'location'): Promise<void> {
  await settings.open({ page }).catch(() => toast(page === 'app' ? '请在系统设置中找到本应用' : '请打开手机的系统设置'))
}

/** Whether the phone's settings let the app read the position; never asks the user. */
export async function mayLocate(): Promise<boolean> {
  return (await settings.checkPermissions().catch(() => undefined))?.location === 'granted'
}

interface TextPlugin {
  get(): Promise<{ scale: number }>
}

const textSize = registerPlugin<TextPlugin>('TextSize')

/** The text scale in the phone's settings; a browser enlarges text itself. */
export async function textScale(): Promise<number> {
  return isNative ? (await textSize.get().catch(() => ({ scale: 1 }))).scale : 1
}

interface AppsPlugin {
  has(options: { app: string }): Promise<{ value: boolean }>
}

const apps = registerPlugin<AppsPlugin>('InstalledApps')

/** Whether the phone has another app, given by its package on Android, its URL scheme on iOS. */
export async function hasApp(app: string): Promise<boolean> {
  return isNative && (await apps.has({ app }).catch(() => ({ value: false }))).value
}
