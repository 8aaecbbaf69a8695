import { ApiError } from '@/http/envelope'
import type { Check } from './submit-and-verify'

/** Something has changed since it was seen. */
export class StaleDataError extends ApiError {}

interface Seen<T> {
  /** As the page has it now: at the tap, or when the question is asked. */
  expected: T
  /** The same from the server. */
  read: () => Promise<T>
  /** What the page shows of it. What is worked out anew at every reading would stop him for ever. */
  select?: (it: T) => unknown
  /** Shows the new state, before he can tap again; not needed where every failure has the page read anew. `false`: he has been told by that. */
  show?: (now: T) => unknown
  /** What he is told then. */
  message: string | ((now: T) => string)
}

/** For whoever decides, pays or signs: it goes out only for what he saw. */
export function ifUnchanged<T>({ expected, read, select = (it) => it, show, message }: Seen<T>): Check {
  const expectedJson = JSON.stringify(select(expected))
  return async () => {
    const latest = await read()
    if (JSON.stringify(select(latest)) === expectedJson) return
    if ((await show?.(latest)) === false) return false
    throw new StaleDataError({ code: 500, msg: typeof message === 'string' ? message : message(latest) })
  }
}
