import { appAddress, serverAddress } from './system'

/** Nothing for what is no address. `URL.canParse` would tell it too, but many phones have an older web view. */
export function parseUrl(address: string, root?: string): URL | undefined {
  try {
    return new URL(address, root || undefined)
  } catch {
    return undefined
  }
}

/** By name alone: a login is sent to every port. */
export const ownHosts = [appAddress, serverAddress, __SETTINGS__.rootServer].map((address) => parseUrl(address)?.hostname).filter(Boolean)

const file = /^\/kolt_rest\/(space|market\/file(\/download)?)\/[\w-]+$/
const link = /^\/kolt_rest\/s\/[\w-]+$/
const webPage = /^\/kolt_(web|root|mobile)\//
/** What a server that reads the path once more could take for another one. */
const isAmbiguous = (path: string) => /;|%(25|2e|2f|3b|5c)/i.test(path)
const isWebPage = (path: string) => webPage.test(path) && !isAmbiguous(path)
const isApp = (path: string) => ['/', '/app/joinmeeting.html', globalThis.location?.pathname].includes(path)

/**
 * Where an address leads that other people have written. Many calls of the platform act as soon as they are asked, with the
 * login of whoever asks: of its own servers only stored files and pages count, everything else leads nowhere.
 */
export function addressKind(address: string, root = serverAddress): 'outside' | 'file' | 'page' | undefined {
  const url = parseUrl(address, root)
  if (!url) return undefined
  const { protocol, hostname, pathname } = url
  if (!/^https?:$/.test(protocol) || !ownHosts.includes(hostname)) return 'outside'
  if (file.test(pathname)) return 'file'
  return isWebPage(pathname) || link.test(pathname) || isApp(pathname) ? 'page' : undefined
}

/** Whether what others name may be fetched as a picture or video. A short link may not: it may lead on to a call. */
export const isMedia = (address: string, root?: string): boolean => ['file', 'outside'].includes(addressKind(address, root)!)

/** Whether the app itself or its server answers there: whatever is asked for there gets the login. */
export const isOwn = (address: string): boolean => [appAddress, serverAddress].includes(parseUrl(address, appAddress)?.origin ?? '')

/** A page of the platform. Any other address may lead on to a call of our server, also one that lies elsewhere. */
const isPlatform = ({ hostname, pathname }: URL): boolean => ownHosts.includes(hostname) && isWebPage(pathname)

/** Whether a page opens with the login. */
export function mayKnowLogin(address: string): boolean {
  const url = parseUrl(address, appAddress)
  return Boolean(url && (isPlatform(url) || (url.origin === appAddress && isApp(url.pathname))))
}

/** What a frame needs for a web page of others: it asks without the login, and on the own addresses only the platform's pages may read it. */
export function frameRights(address: string): { sandbox: string; credentialless: boolean } {
  const url = parseUrl(address, appAddress)
  const isTrusted = url && (!isOwn(address) || isWebPage(url.pathname))
  return {
    sandbox: `allow-scripts allow-forms allow-popups allow-presentation${isTrusted ? ' allow-same-origin' : ''}`,
    credentialless: !url || !isPlatform(url),
  }
}
