import { ApiError } from '@/http/envelope'
import { notices, dismissToast, showToast, toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import { NavigationCancelled, interactions } from '@/shell/interactions'
import { showError } from '@/utils/show-error'
import { StaleDataError } from './if-unchanged'
import { submitAndVerify, type Submission } from './submit-and-verify'

export interface SubmitOptions<Given = any, Row extends { id?: unknown } = any> extends Partial<
  Omit<Submission<Given, Row>, 'kind' | 'sender'>
> {
  /** Tells what is sent from the other things that the page sends: each of them may wait for an answer of its own. */
  about?: string
  /** Said when it is stored; the page then closes, with an empty text in silence. */
  successText?: string
  /** Something of the same kind is sent right after it: until that has its outcome, the page stays, too. */
  keepsPageOpen?: boolean
  /** Belongs to it and follows once it is stored; until then the page is locked. The row is what was found in place of an answer. */
  stored?: (row?: Row) => unknown
  /** It was refused, in these words: what the page shows may be old, and is read anew before he is told. */
  refused?: (words: string) => unknown
}

/** What a page is sending. */
const submissionKeys = new WeakMap<Page, string>()

/**
 * Sends what a person has asked for, once, however often he taps; until the answer comes, the fields of the page are closed
 * and the button that he tapped shows it. A failure is told where he is by then, and a page that he has left meanwhile comes
 * back with all that was typed. The answer says whether the server has it.
 *
 * `input` is all that the user gave: an answer that got lost is looked up by it, and whoever sends the same from another page
 * is asked first. Without it, everything that is sent from the same address counts as the same.
 */
export async function submitOnce<Given = unknown, Row extends { id?: unknown } = { id?: unknown }>(
  page: Page,
  send: (given: Given) => Promise<unknown>,
  options: string | SubmitOptions<Given, Row> = {},
): Promise<boolean> {
  const {
    about = '',
    successText,
    keepsPageOpen = false,
    stored,
    refused,
    input = page.query as Given,
    ...submission
  } = typeof options === 'string' ? { successText: options } : options
  const submissionKey = JSON.stringify([about, input])
  if (page.state.submitting) {
    // A second tap means the same; whoever wants something else hears why nothing comes of it.
    if (submissionKey !== submissionKeys.get(page)) toast('正在提交，请稍候')
    return false
  }
  submissionKeys.set(page, submissionKey)
  page.state.submitting = true
  page.beginSubmit()
  // What is still said of the last attempt would be taken for this one's.
  dismissToast(notices.toast)
  let isStored = false
  const { tappedButton } = page.state
  const allowOtherTaps = () => submission.readOnly || interactions.allowOtherTaps()
  allowOtherTaps()
  try {
    const { uniqueCode = '' } = (page.routeEntry.meta.needsEnterprise && pages.unitOf(page)) || {}
    const kind = `${uniqueCode} ${page.route} ${about}`
    const outcome = await submitAndVerify(send, { ...submission, input, kind, sender: page, page }).finally(allowOtherTaps)
    isStored = outcome.end !== 'declined'
    if (isStored) await stored?.(outcome.end === 'found' ? outcome.row : undefined)
    else page.showAgain()
  } catch (failure) {
    if (!(failure instanceof NavigationCancelled)) page.showAgain()
    const { code, msg } = failure instanceof ApiError ? failure.response : {}
    if (!isStored && code !== undefined && msg && (refused || failure instanceof StaleDataError)) {
      await Promise.resolve(refused?.(msg)).catch(() => {})
      page.state.blockedButton = tappedButton
      page.after(1000, () => (page.state.blockedButton = undefined))
    }
    showError(failure)
  }
  const isSubmitFinished = !isStored || !keepsPageOpen
  if (isSubmitFinished) page.endSubmit()
  if (isStored && successText !== undefined) {
    page.unsaved.clear()
    if (successText) showToast({ title: successText, type: 'success' })
    page.leave()
  } else {
    page.state.submitting = false
    if (isSubmitFinished) page.closeIfHidden()
  }
  return isStored
}
