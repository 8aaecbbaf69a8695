/** The browser around the app, for pages that people open by a link. */
export const browser = {
  agent: navigator.userAgent,
  /** The link to a page; its query must not hold a login. */
  linkTo: (page: string): string => `${location.origin}${location.pathname}#${page}`,
  /** Leaves for another address, or for the app that answers to it. */
  go: (address: string): void => location.assign(address),
  close: (): void => window.close(),
  isCovered: (): boolean => document.hidden,
}
