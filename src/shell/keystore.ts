import type { DataType } from '@aparajita/capacitor-secure-storage'
import { isNative } from './system'

const load = () => import('@aparajita/capacitor-secure-storage')

/** The phone's key store, for what opens an account by itself. A browser has none: there such values end with the page. */
export const keystore = {
  async get(key: string): Promise<unknown> {
    return isNative ? (await load()).SecureStorage.get(key) : null
  },
  async set(key: string, value: DataType): Promise<void> {
    if (isNative) await (await load()).SecureStorage.set(key, value)
  },
}
