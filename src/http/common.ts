import { pages } from '@/shell/pages'
import type { CallStore } from './host'

/** The unit of whoever belongs to none. */
export const platform = 'raruzovezer'

/**
 * Whoever came by a link may stand in a frame of another site, where a browser sends no cookies of ours: his login goes
 * along in the address.
 */
export const loginByLink = ({ vJWT, vJSESSIONID, vUserInfo }: Pick<CallStore, 'vJWT' | 'vJSESSIONID' | 'vUserInfo'>): object =>
  vJWT && vUserInfo.visiteMode === 'webview' ? { JWT: vJWT, JSESSIONID: vJSESSIONID } : {}

/** What every call tells the server, beside the parameters of its own. */
export function addCommonParams(parameters: object | undefined, store: CallStore, page = pages.stack.at(-1)): Record<string, unknown> {
  const { access, unit = store.vUnits.length ? store.vCurrentUnit : undefined } = page ?? {}
  const all: Record<string, unknown> = { ...parameters, frontEnd: 'mobile' }
  if (all.systemid === undefined || all.systemid === null) {
    all.systemid = access?.systemid || (page?.routeEntry.meta.needsEnterprise && unit?.uniqueCode) || platform
  }
  Object.assign(all, loginByLink(store))
  if (access?.authCode) all.authCode ??= access.authCode
  return all
}
