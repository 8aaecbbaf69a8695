import { ApiError } from '@/http/envelope'
import type { Check } from './submit-and-verify'

/** The data has changed since the user saw it. */
export class StaleDataError extends ApiError {}

interface UnchangedOptions<T> {
  /** The data on the page: at the tap, or when its confirmation opens. */
  expected: T
  /** Loads the same data from the server. */
  read: () => Promise<T>
  /** Selects what the page shows of it. Values that the server computes again for each request would block the user forever. */
  select?: (it: T) => unknown
  /**
   * Shows the new data before the user can tap again; not needed if the page reloads after every failure. If it returns `false`, the user
   * sees no `message`.
   */
  show?: (now: T) => unknown
  message: string | ((now: T) => string)
}

/** For approvals, payments and signatures: submits only if the data is still what the user saw. */
export function ifUnchanged<T>({ expected, read, select = (it) => it, show, message }: UnchangedOptions<T>): Check {
  const expectedJson = JSON.stringify(select(expected))
  return async () => {
    const latest = await read()
    if (JSON.stringify(select(latest)) === expectedJson) return
    if ((await show?.(latest)) === false) return false
    throw new StaleDataError({ code: 500, msg: typeof message === 'string' ? message : message(latest) })
  }
}
