import { App } from '@capacitor/app'
import { parseUrl } from './addresses'
import { tabStorage } from './storage'
import { isNative } from './system'

const pageIn = (url = '') => parseUrl(url)?.hash.slice(1) ?? ''

/** The page of the link that has started the app on a phone. It counts once, not for each reload. */
export async function launchLink(): Promise<string> {
  if (!isNative || tabStorage.get('isLaunched')) return ''
  tabStorage.set('isLaunched', true)
  return pageIn((await App.getLaunchUrl().catch(() => undefined))?.url)
}

/** Tells the pages of links that lead into the app on a phone while it runs. */
export function onLink(opened: (page: string) => void): void {
  if (isNative) void App.addListener('appUrlOpen', ({ url }) => opened(pageIn(url)))
}
