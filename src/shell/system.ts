import { App } from '@capacitor/app'
import { Capacitor, SystemBars, SystemBarsStyle } from '@capacitor/core'
import { ScreenOrientation } from '@capacitor/screen-orientation'
import { SplashScreen } from '@capacitor/splash-screen'
import { computed, ref } from 'vue'
import { restoreTabState, tabStorage } from './storage'
import { isTestBuild } from './test-build'

export const isNative = Capacitor.isNativePlatform()

/** The browser tab was reloaded or opened again: the user finds the app as before. */
export const isReloaded =
  !isNative &&
  (restoreTabState() ||
    performance.getEntriesByType('navigation').some((it) => ['reload', 'back_forward'].includes((it as PerformanceNavigationTiming).type)))

/** Where the app itself was loaded from. */
export const appAddress = globalThis.location?.origin ?? ''

/** The platform's server; the phone app has another address. Browser tests set their own. */
export const serverAddress = (isTestBuild && (globalThis as { server?: string }).server) || __SETTINGS__.server || appAddress

/** The address of a web page that is part of the app and shown in a frame. */
export const localPage = (name: string): string => `${appAddress}/static/html/local-page/${name}/index.html`

/**
 * The page that a link requests. Removes it from the browser's address, which must never show a login. During development, addresses
 * without a login stay for a reload.
 */
export function takeLink(): string {
  const { hash, pathname, search } = location
  if (hash && (!import.meta.env.DEV || hash.includes('JWT='))) history.replaceState(history.state, '', pathname + search)
  return hash.slice(1)
}

export const newId = (): string =>
  crypto.getRandomValues(new Uint8Array(16)).reduce((id, byte) => id + byte.toString(16).padStart(2, '0'), '')

export const restart = (): void => location.reload()

/** The page to which a link has led this tab. A reload, which phones also do automatically, returns to it. */
export const linkedPage = {
  get: (): string => tabStorage.get<string>('linkedPage') ?? '',
  keep: (address: string): void => void tabStorage.set('linkedPage', address),
  /** Removes the link's login after its use. */
  dropLogin: (): void => linkedPage.keep(linkedPage.get().replace(/\bJWT=[^&]*&?/, '')),
  forget: (): void => tabStorage.remove('linkedPage'),
}

/** The user prefers fewer animations, by a setting of the system. */
export const reducedMotion = globalThis.matchMedia?.('(prefers-reduced-motion: reduce)').matches ?? false
export const scrollBehavior = reducedMotion ? 'instant' : 'smooth'

const readPixels = (name: string) => parseFloat(getComputedStyle(document.documentElement).getPropertyValue(name)) || 0

/** Changes with the window's size, so that everything that depends on it is computed again. */
const resizeCount = ref(0)
globalThis.addEventListener?.('resize', () => resizeCount.value++)

/** In a browser, the app behaves like the Android build, whose services the shell replaces. */
export const system = {
  platform: Capacitor.getPlatform() === 'ios' ? 'ios' : 'android',
  versionName: '3.24.04.05',
  versionCode: 3240405,
  /** Milliseconds since the epoch. */
  startTime: Math.round(performance.timeOrigin),
  info() {
    void resizeCount.value
    const { clientWidth = innerWidth, clientHeight = innerHeight } = document.querySelector('.app') ?? {}
    return {
      platform: this.platform,
      model: navigator.userAgent.match(/\(([^)]*)\)/)?.[1] ?? '',
      pixelRatio: devicePixelRatio,
      windowWidth: clientWidth,
      windowHeight: clientHeight,
      windowTop: 0,
      statusBarHeight: readPixels('--status-bar'),
      safeAreaInsets: { top: readPixels('--status-bar'), bottom: readPixels('--safe-bottom'), left: 0, right: 0 },
    }
  },
  /** Hides the launch picture, which stays until the first page has something to show. */
  closeSplash(): void {
    const splash = document.getElementById('splash')
    void splash?.animate({ opacity: 0 }, 200).finished.then(() => splash.remove())
    if (isNative) void SplashScreen.hide().catch(() => {})
  },
  /** Ends the app; a browser tab stays. */
  quit(): void {
    if (isNative) void App.exitApp()
  },
  /** Puts the app into the background. */
  leave(): void {
    if (isNative) void App.minimizeApp()
  },
  /** Sets the icon colour of the phone's own bars, if the page extends behind them. */
  colourBars(isDark: boolean): void {
    const style = isDark && readPixels('--status-bar') ? SystemBarsStyle.Dark : SystemBarsStyle.Light
    if (isNative) void SystemBars.setStyle({ style }).catch(() => {})
  },
  async lockOrientation(orientation: 'portrait' | 'landscape'): Promise<void> {
    await ScreenOrientation.lock({ orientation }).catch(() => {})
  },
  async unlockOrientation(): Promise<void> {
    await ScreenOrientation.unlock().catch(() => {})
  },
}

/** Sets the title of the browser tab, or of the bar above a linked page. */
export function setWindowTitle(title: string): void {
  document.title = title
}

/** Values that the style sheets read: `{ '--primary': '#3270ff' }`. */
export function setStyleVariables(variables: Record<string, string>): void {
  for (const [name, value] of Object.entries(variables)) document.documentElement.style.setProperty(name, value)
}

const width = computed(() => (void resizeCount.value, Math.min(innerWidth, 480)))

/** rpx to px. */
export const rpxToPx = (size: number): number => (size * width.value) / 750

/** Calls `listener` when the app comes to the foreground or goes to the background; the returned function stops it. */
export function onAppState(listener: (active: boolean) => void): () => void {
  const notify = () => listener(!document.hidden)
  const notifyHidden = () => listener(false)
  document.addEventListener('visibilitychange', notify)
  addEventListener('pagehide', notifyHidden)
  return () => {
    document.removeEventListener('visibilitychange', notify)
    removeEventListener('pagehide', notifyHidden)
  }
}

/** Calls `listener` when the app returns after more than ten minutes, with outdated data; the returned function stops it. */
export function onLateReturn(listener: () => void): () => void {
  let leftAt = Infinity
  return onAppState((active) => {
    if (active && Date.now() - leftAt > 600_000) listener()
    leftAt = active ? Infinity : Math.min(leftAt, Date.now())
  })
}

/** Sends a message to the page of another platform that shows the app in a frame. */
export function postToHostPage(message: object): void {
  if (parent !== window) parent.postMessage(message, '*')
}

export type BrowserType = 'NORMAL' | 'WECHAT' | 'QQ' | 'ALIAPP'

/** The app whose built-in browser shows this one. */
export function getBrowserType(userAgent = navigator.userAgent): BrowserType {
  const agent = userAgent.toLowerCase()
  const isAndroid = /android|adr/.test(agent)
  if (!isAndroid && !/\(i[^;]+;.* cpu.*mac os x/.test(agent)) return 'NORMAL'
  if (agent.includes('micromessenger')) return 'WECHAT'
  if (agent.includes(' qq') && (!isAndroid || agent.includes('mqqbrowser'))) return 'QQ'
  return agent.includes('aliapp') ? 'ALIAPP' : 'NORMAL'
}
