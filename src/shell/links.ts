import { App } from '@capacitor/app'
import { parseUrl } from './addresses'
import { tabStorage } from './storage'
import { isNative } from './system'

const pageIn = (url = '') => parseUrl(url)?.hash.slice(1) ?? ''

let launchUrl: string | undefined

/** The page of the link that has started the app on a phone; only once, not after each reload. */
export async function launchLink(): Promise<string> {
  if (!isNative || tabStorage.get('isLaunched')) return ''
  tabStorage.set('isLaunched', true)
  launchUrl = (await App.getLaunchUrl().catch(() => undefined))?.url
  return pageIn(launchUrl)
}

/** Calls `opened` with the page of each link that opens the app while it runs on a phone. */
export function onLink(opened: (page: string) => void): void {
  if (!isNative) return
  void App.addListener('appUrlOpen', ({ url }) => {
    // The phone reports the launch link again to the first listener.
    if (url === launchUrl) launchUrl = undefined
    else opened(pageIn(url))
  })
}
