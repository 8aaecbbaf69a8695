import { isNative, serverAddress } from './system'

/** The phone app's own address works only on that phone: the server has the same pages. */
const linkBase = isNative ? `${serverAddress}/kolt_mobile/view/h5/` : location.origin + location.pathname

/** The browser around the app, for pages that users open by a link. */
export const browser = {
  agent: navigator.userAgent,
  /** The link to a page; its query must not contain a login. */
  linkTo: (page: string): string => `${linkBase}#${page}`,
  /** Replaces the app by another address, or opens the app that handles it. */
  go: (address: string): void => location.assign(address),
  close: (): void => window.close(),
  isCovered: (): boolean => document.hidden,
}
