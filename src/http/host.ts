import type { Store } from '@/store'

/** What the calls need of the store. */
export type CallStore = Pick<
  Store,
  'vJWT' | 'vJSESSIONID' | 'vUserInfo' | 'vUnits' | 'vCurrentUnit' | 'vCachedGets' | 'setStore' | 'vCachedGetsChange'
>
