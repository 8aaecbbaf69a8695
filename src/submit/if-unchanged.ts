import { ApiError } from '@/http/envelope'
import type { Check } from './submit-and-verify'

/** Something has changed since it was seen. */
export class StaleDataError extends ApiError {}

interface Seen<T> {
  /** As the page has it now: at the tap, or when the question is asked. */
  now: T
  /** The same from the server. */
  read: () => Promise<T>
  /** What the page shows of it. What is worked out anew at every reading would stop him for ever. */
  shows?: (it: T) => unknown
  /** Shows the new state, before he can tap again; not needed where every failure has the page read anew. `false`: he has been told by that. */
  show?: (now: T) => unknown
  /** What he is told then. */
  words: string | ((now: T) => string)
}

/** For whoever decides, pays or signs: it goes out only for what he saw. */
export function ifUnchanged<T>({ now, read, shows = (it) => it, show, words }: Seen<T>): Check {
  const seen = JSON.stringify(shows(now))
  return async () => {
    const there = await read()
    if (JSON.stringify(shows(there)) === seen) return
    if ((await show?.(there)) === false) return false
    throw new StaleDataError({ code: 500, msg: typeof words === 'string' ? words : words(there) })
  }
}
