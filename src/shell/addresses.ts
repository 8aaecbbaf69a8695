import { appAddress, serverAddress } from './system'

/** Returns nothing for an invalid address. `URL.canParse` is missing in the older web view of many phones. */
export function parseUrl(address: string, root?: string): URL | undefined {
  try {
    return new URL(address, root || undefined)
  } catch {
    return undefined
  }
}

/** Without ports, because browsers send the login to every port. */
export const ownHosts = [appAddress, serverAddress, __SETTINGS__.rootServer].map((address) => parseUrl(address)?.hostname).filter(Boolean)

const filePath = /^\/kolt_rest\/(space|market\/file(\/download)?)\/[\w-]+$/
const shortLinkPath = /^\/kolt_rest\/s\/[\w-]+$/
const webPagePath = /^\/kolt_(web|root|mobile)\//
/** A path that a server could read as another one, if it decodes it again. */
const isAmbiguous = (path: string) => /;|%(25|2e|2f|3b|5c)/i.test(path)
const isWebPage = (path: string) => webPagePath.test(path) && !isAmbiguous(path)
const isApp = (path: string) => ['/', '/app/joinmeeting.html', globalThis.location?.pathname].includes(path)

/**
 * Where an address from other people leads. Many GET endpoints of the platform change data with the login of the user who opens them: on
 * its own hosts, only stored files and web pages are allowed, anything else gives `undefined`.
 */
export function addressKind(address: string, root = serverAddress): 'outside' | 'file' | 'page' | undefined {
  const url = parseUrl(address, root)
  if (!url) return undefined
  const { protocol, hostname, pathname } = url
  if (!/^https?:$/.test(protocol) || !ownHosts.includes(hostname)) return 'outside'
  if (filePath.test(pathname)) return 'file'
  return isWebPage(pathname) || shortLinkPath.test(pathname) || isApp(pathname) ? 'page' : undefined
}

/** Whether an address from other people may be loaded as a picture or video. Short links may not: they may redirect to an endpoint. */
export const isMedia = (address: string, root?: string): boolean => ['file', 'outside'].includes(addressKind(address, root)!)

/** The app itself or its server: requests to it carry the login. */
export const isOwn = (address: string): boolean => [appAddress, serverAddress].includes(parseUrl(address, appAddress)?.origin ?? '')

/** A page of the platform. Any other address, even on another host, may redirect to an endpoint of the platform. */
const isPlatform = ({ hostname, pathname }: URL): boolean => ownHosts.includes(hostname) && isWebPage(pathname)

/** Whether a page opens with the login. */
export function opensWithLogin(address: string): boolean {
  const url = parseUrl(address, appAddress)
  return Boolean(url && (isPlatform(url) || (url.origin === appAddress && isApp(url.pathname))))
}

/**
 * The attributes of a frame with a web page from other people. Only pages of the platform load with the login; other content on the app's
 * own hosts can't read the app's data.
 */
export function frameRights(address: string): { sandbox: string; credentialless: boolean } {
  const url = parseUrl(address, appAddress)
  const isTrusted = url && (!isOwn(address) || isWebPage(url.pathname))
  return {
    sandbox: `allow-scripts allow-forms allow-popups allow-presentation${isTrusted ? ' allow-same-origin' : ''}`,
    credentialless: !url || !isPlatform(url),
  }
}
