import { App } from '@capacitor/app'
import { parseUrl } from './addresses'
import { tabStorage } from './storage'
import { isNative } from './system'

const pageIn = (url = '') => parseUrl(url)?.hash.slice(1) ?? ''

let launchUrl: string | undefined

/** The page of the link that has started the app on a phone. It counts once, not for each reload. */
export async function launchLink(): Promise<string> {
  if (!isNative || tabStorage.get('isLaunched')) return ''
  tabStorage.set('isLaunched', true)
  launchUrl = (await App.getLaunchUrl().catch(() => undefined))?.url
  return pageIn(launchUrl)
}

/** Tells the pages of links that lead into the app on a phone while it runs. */
export function onLink(opened: (page: string) => void): void {
  if (!isNative) return
  void App.addListener('appUrlOpen', ({ url }) => {
    // The phone tells the link of the start once more, as soon as somebody listens.
    if (url === launchUrl) launchUrl = undefined
    else opened(pageIn(url))
  })
}
