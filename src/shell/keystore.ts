import { SecureStorage, type DataType } from '@aparajita/capacitor-secure-storage'
import { isNative } from './system'

/** The phone's key store, for what opens an account by itself. A browser has none: there such values end with the page. */
export const keystore = {
  async get(key: string): Promise<unknown> {
    return isNative ? SecureStorage.get(key) : null
  },
  async set(key: string, value: DataType): Promise<void> {
    if (isNative) await SecureStorage.set(key, value)
  },
}
