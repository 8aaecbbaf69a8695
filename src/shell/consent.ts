import { storage, tabStorage } from './storage'
import { isNative, restart } from './system'

const key = 'hasAgreed'

/** Without consent, the phone app must send nothing; in a browser, the login page asks for it. */
export const consent = {
  isGiven: (): boolean => !isNative || Boolean(storage.get(key) || tabStorage.get(key)),
  /** Restarts the app. If the storage is full, the consent is valid until the app ends. */
  give(): void {
    if (!storage.set(key, true)) tabStorage.set(key, true)
    restart()
  },
}
