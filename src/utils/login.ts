import { dEnv } from '@/edition'
import { dropLoginCookies } from '@/shell/network'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import type { SetStore, StoreKeys } from '@/store'

const pagesOfPreviousLogin = new WeakSet<Page>()

/** Whether pages of an ended login are still open. Tab pages don't count: they follow the login. */
export const hasPagesOfPreviousLogin = (): boolean =>
  pages.mounted.some((page) => pagesOfPreviousLogin.has(page) && !page.routeEntry.meta.isTabBar)

/** For a page that is restored just when the login ends. */
export const addPageOfPreviousLogin = (page: Page): void => void pagesOfPreviousLogin.add(page)

/** Removes the login from the store. The account's id stays: its pages may still be open, and no other user may continue in them. */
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
