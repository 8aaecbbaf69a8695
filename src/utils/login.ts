import { dEnv } from '@/edition'
import { dropLoginCookies } from '@/shell/network'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import type { SetStore, StoreKeys } from '@/store'

const pagesOfPreviousLogin = new WeakSet<Page>()

/** Whether pages are still open that somebody has left when his login ended. Tabs follow the login themselves. */
export const hasPagesOfPreviousLogin = (): boolean =>
  pages.mounted.some((page) => pagesOfPreviousLogin.has(page) && !page.routeEntry.meta.isTabBar)

/** A page that comes back just when the login ends belongs to those. */
export const addPageOfPreviousLogin = (page: Page): void => void pagesOfPreviousLogin.add(page)

/** Takes the login out of the store. The id of the account stays: its pages may still be open, and nobody else may go on in them. */
export function clearLogin(setStore: SetStore, { vJWT, vUserInfo: { accountId } }: Pick<StoreKeys, 'vJWT' | 'vUserInfo'>): void {
  if (vJWT) for (const page of pages.mounted) pagesOfPreviousLogin.add(page)
  setStore('vJWT', undefined)
  dropLoginCookies()
  setStore('vUserInfo', { accountName: '', accountId })
  setStore('vUnits', undefined)
  setStore('vCurrentUnit', undefined)
  setStore('vAggregationMsg', undefined)
  if (dEnv.KOLT_IM) return setStore('vInAppImAction', 'logout')
  setStore('vImUniToAppData', {
    action: 'changeLoginStatus',
    subAction: 'logout',
    id: '',
    fromPage: '',
    toPage: '',
    traceid: '',
    entity: {},
  })
}
