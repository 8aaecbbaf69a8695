import { reactive } from 'vue'
import { trackLatest } from '@/utils/track-latest'
import { errorText } from '@/utils/show-error'

/** A record of the server and its loading state. `kolt-loadable` shows it. */
export interface Loadable<T> {
  value?: T
  state: 'idle' | 'loading' | 'ready' | 'failed'
  /** The error of the last failed load. */
  failure: string
  /** Loads another record: the old one is removed at once. Returns `true` when the record has loaded. */
  load(): Promise<boolean>
  /** Reloads the same record, which stays until the response. */
  refresh(): Promise<boolean>
}

export function loadable<T>(ask: () => Promise<T>): Loadable<T> {
  const record = reactive({
    value: undefined,
    state: 'idle',
    failure: '',
    load() {
      record.value = undefined
      return record.refresh()
    },
    async refresh() {
      const isNewest = trackLatest(record)
      if (record.state !== 'ready' || record.value === undefined) record.state = 'loading'
      try {
        const value = await ask()
        if (!isNewest()) return false
        Object.assign(record, { value, state: 'ready' })
        return true
      } catch (failure) {
        if (!isNewest()) return false
        record.failure = errorText(failure)
        if (record.value === undefined) record.state = 'failed'
        return false
      }
    },
  }) as Loadable<T>
  return record
}
