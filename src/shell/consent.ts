import { storage, tabStorage } from './storage'
import { isNative, restart } from './system'

const key = 'hasAgreed'

/** Without it an app on a phone may send nothing; in a browser the login page asks for it. */
export const consent = {
  isGiven: (): boolean => !isNative || Boolean(storage.get(key) || tabStorage.get(key)),
  /** The app begins anew. A full storage shuts nobody out: he is asked again at the next start. */
  give(): void {
    if (!storage.set(key, true)) tabStorage.set(key, true)
    restart()
  },
}
