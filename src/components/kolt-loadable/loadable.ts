import { reactive } from 'vue'
import { trackLatest } from '@/utils/track-latest'
import { errorText } from '@/utils/show-error'

/** One record of the server and how far it has come. `kolt-loaded` draws it. */
export interface Loadable<T> {
  value?: T
  state: 'idle' | 'loading' | 'ready' | 'failed'
  /** Why it could not be loaded the last time. */
  failure: string
  /** Asks for another record: the old one is gone at once. `true` once the record is there. */
  load(): Promise<boolean>
  /** Asks for the same record again, which stays until the answer has come. */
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
