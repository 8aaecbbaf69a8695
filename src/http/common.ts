import { pages } from '@/shell/pages'
import type { CallStore } from './host'

/** The `systemid` of requests that are for no enterprise. */
export const platformSystemid = 'raruzovezer'

/**
 * After a login by a link, the app may be in a frame of another site, where browsers send none of its cookies: the login is sent as
 * parameters.
 */
export const loginByLink = ({ vJWT, vJSESSIONID, vUserInfo }: Pick<CallStore, 'vJWT' | 'vJSESSIONID' | 'vUserInfo'>): object =>
  vJWT && vUserInfo.visiteMode === 'webview' ? { JWT: vJWT, JSESSIONID: vJSESSIONID } : {}

/** Adds the parameters that every request carries. */
export function addCommonParams(parameters: object | undefined, store: CallStore, page = pages.stack.at(-1)): Record<string, unknown> {
  const { access, unit = store.vUnits.length ? store.vCurrentUnit : undefined } = page ?? {}
  const all: Record<string, unknown> = { ...parameters, frontEnd: 'mobile' }
  if (all.systemid === undefined || all.systemid === null) {
    all.systemid = access?.systemid || (page?.routeEntry.meta.needsEnterprise && unit?.uniqueCode) || platformSystemid
  }
  Object.assign(all, loginByLink(store))
  if (access?.authCode) all.authCode ??= access.authCode
  return all
}
