import type { Store } from '@/store'

/** The part of the store that requests use. */
export type CallStore = Pick<
  Store,
  'vJWT' | 'vJSESSIONID' | 'vUserInfo' | 'vUnits' | 'vCurrentUnit' | 'vCachedGets' | 'setStore' | 'vCachedGetsChange'
>
