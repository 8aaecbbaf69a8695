import { dropLoginCookies } from '@/shell/network'
import type { SetStore } from '@/store'

/** Takes the login out of the store. The id of the account stays: its pages may still be open, and nobody else may go on in them. */
export function clearLogin(setStore: SetStore, accountId?: string): void {
  setStore('vJWT', undefined)
  dropLoginCookies()
  setStore('vUserInfo', { accountName: '', accountId })
  setStore('vUnits', undefined)
  setStore('vCurrentUnit', undefined)
  setStore('vAggregationMsg', undefined)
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
