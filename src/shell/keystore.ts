import type { DataType } from '@aparajita/capacitor-secure-storage'
import { isNative } from './system'

const load = () => import('@aparajita/capacitor-secure-storage')

/** The phone's secure key store, for credentials. A browser has none: there they are lost when the page closes. */
export const keystore = {
  async get(key: string): Promise<unknown> {
    return isNative ? (await load()).SecureStorage.get(key) : null
  },
  async set(key: string, value: DataType): Promise<void> {
    if (isNative) await (await load()).SecureStorage.set(key, value)
  },
}
