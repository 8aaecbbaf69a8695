import { CallError } from '@/http/envelope'
import { notices, outdate, showToast, toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import { Left, wishes } from '@/shell/wishes'
import { tellFailure } from '@/utils/telling'
import { Outdated } from './as-seen'
import { deliver, type Sending } from './deliver'

export interface SendOptions<Given = any, Row extends { id?: unknown } = any> extends Partial<Omit<Sending<Given, Row>, 'kind' | 'from'>> {
  /** Tells what is sent from the other things that the page sends: each of them may wait for an answer of its own. */
  about?: string
  /** Said when it is stored; the page then closes, with an empty text in silence. */
  done?: string
  /** Something of the same kind is sent right after it: until that has its outcome, the page stays, too. */
  goesOn?: boolean
  /** Belongs to it and follows once it is stored; until then the page is locked. The row is what was found in place of an answer. */
  stored?: (row?: Row) => unknown
  /** It was refused, in these words: what the page shows may be old, and is read anew before he is told. */
  refused?: (words: string) => unknown
}

/** What a page is sending. */
const errands = new WeakMap<Page, string>()

/**
 * Sends what a person has asked for, once, however often he taps; until the answer comes, the fields of the page are closed
 * and the button that he tapped shows it. A failure is told where he is by then, and a page that he has left meanwhile comes
 * back with all that was typed. The answer says whether the server has it.
 *
 * `given` is all that the user gave: an answer that got lost is looked up by it, and whoever sends the same from another page
 * is asked first. Without it, everything that is sent from the same address counts as the same.
 */
export async function sendOnce<Given = unknown, Row extends { id?: unknown } = { id?: unknown }>(
  page: Page,
  work: (given: Given) => Promise<unknown>,
  options: string | SendOptions<Given, Row> = {},
): Promise<boolean> {
  const {
    about = '',
    done,
    goesOn = false,
    stored,
    refused,
    given = page.query as Given,
    ...sending
  } = typeof options === 'string' ? { done: options } : options
  const errand = JSON.stringify([about, given])
  if (page.look.sending) {
    // A second tap means the same; whoever wants something else hears why nothing comes of it.
    if (errand !== errands.get(page)) toast('正在提交，请稍候')
    return false
  }
  errands.set(page, errand)
  page.look.sending = true
  page.send()
  // What is still said of the last attempt would be taken for this one's.
  outdate(notices.toast)
  let isStored = false
  const { tapped } = page.look
  const stay = () => sending.asks || wishes.stay()
  stay()
  try {
    const { uniqueCode = '' } = (page.row.meta.ofUnit && pages.unitOf(page)) || {}
    const kind = `${uniqueCode} ${page.route} ${about}`
    const outcome = await deliver(work, { ...sending, given, kind, from: page, page }).finally(stay)
    isStored = outcome.end !== 'declined'
    if (isStored) await stored?.(outcome.end === 'found' ? outcome.row : undefined)
    else page.comeBack()
  } catch (failure) {
    if (!(failure instanceof Left)) page.comeBack()
    const { code, msg } = failure instanceof CallError ? failure.answer : {}
    if (!isStored && code !== undefined && msg && (refused || failure instanceof Outdated)) {
      await Promise.resolve(refused?.(msg)).catch(() => {})
      page.look.resting = tapped
      page.after(1000, () => (page.look.resting = undefined))
    }
    tellFailure(failure)
  }
  const isOver = !isStored || !goesOn
  if (isOver) page.sent()
  if (isStored && done !== undefined) {
    page.unsaved.clear()
    if (done) showToast({ title: done, type: 'success' })
    page.leave()
  } else {
    page.look.sending = false
    if (isOver) page.settle()
  }
  return isStored
}
