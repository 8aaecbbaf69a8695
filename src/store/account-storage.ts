import { storage } from '@/shell/storage'
import type { StoreKeys } from '.'

export type Person = Pick<StoreKeys, 'vJWT' | 'vUserInfo'>

/** The id of the account that is logged in: a phone number passes on to others. The id outlives a logout in the store, and is nobody's then. */
export const accountIdOf = ({ vJWT, vUserInfo }: Person): string => (vJWT && vUserInfo.accountId) || ''

/** What a person keeps on the phone. While nobody is logged in, nothing is kept or read. */
export function accountStorage(person: Person) {
  const owner = accountIdOf(person)
  const keyOf = (name: string) => `${owner}_${name}`
  return {
    get: <T = unknown>(name: string) => (owner ? storage.get<T>(keyOf(name)) : undefined),
    /** Tells whether the value was kept. */
    set: (name: string, value: unknown): boolean => Boolean(owner) && storage.set(keyOf(name), value),
  }
}
