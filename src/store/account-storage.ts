import { storage } from '@/shell/storage'
import type { StoreKeys } from '.'

export type Person = Pick<StoreKeys, 'vJWT' | 'vUserInfo'>

/**
 * The id of the logged-in account; empty after a logout, although the store keeps it. Not the phone number, which may pass to another
 * person.
 */
export const accountIdOf = ({ vJWT, vUserInfo }: Person): string => (vJWT && vUserInfo.accountId) || ''

/** Storage for the data of the logged-in user. Without a login, nothing is saved or read. */
export function accountStorage(person: Person) {
  const owner = accountIdOf(person)
  const keyOf = (name: string) => `${owner}_${name}`
  return {
    get: <T = unknown>(name: string) => (owner ? storage.get<T>(keyOf(name)) : undefined),
    /** Returns whether the value was saved. */
    set: (name: string, value: unknown): boolean => Boolean(owner) && storage.set(keyOf(name), value),
  }
}
