import { ApiError } from '@/http/envelope'
import { notices, dismissToast, showToast, toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { pages } from '@/shell/pages'
import { NavigationCancelled, interactions } from '@/shell/interactions'
import { showError } from '@/utils/show-error'
import { StaleDataError } from './if-unchanged'
import { submitAndVerify, type Submission } from './submit-and-verify'

export interface SubmitOptions<Input = any, Row extends { id?: unknown } = any> extends Partial<
  Omit<Submission<Input, Row>, 'kind' | 'sender'>
> {
  /** Distinguishes this submit from others of the same page, which may have no response yet either. */
  about?: string
  /** The message after a success, when the page closes; an empty text closes it without a message. */
  successText?: string
  /** Another submit follows directly: until that has ended, the page stays too. */
  keepsPageOpen?: boolean
  /** Runs after the data was saved, while the page is still locked. `row` is the record that was found without a response. */
  stored?: (row?: Row) => unknown
  /** The server has refused with this message: reload what the page shows, before the user sees the message. */
  refused?: (message: string) => unknown
}

const submissionKeys = new WeakMap<Page, string>()

/**
 * Submits the user's input once, however often the user taps. Until the response, the fields of the page are locked and the tapped button
 * looks busy. A failure is reported on the current page; if the user has left this one, it reappears with its input. Returns whether the
 * server has saved the data. `input` is everything that the user entered: it identifies a submit without a response, and submitting the
 * same from another page asks first. Without it, all submits from the same address count as identical.
 */
export async function submitOnce<Input = unknown, Row extends { id?: unknown } = { id?: unknown }>(
  page: Page,
  send: (input: Input) => Promise<unknown>,
  options: string | SubmitOptions<Input, Row> = {},
): Promise<boolean> {
  const {
    about = '',
    successText,
    keepsPageOpen = false,
    stored,
    refused,
    input = page.query as Input,
    ...submission
  } = typeof options === 'string' ? { successText: options } : options
  const submissionKey = JSON.stringify([about, input])
  if (page.state.submitting) {
    // A second tap for the same submit needs no message.
    if (submissionKey !== submissionKeys.get(page)) toast('正在提交，请稍候')
    return false
  }
  submissionKeys.set(page, submissionKey)
  page.state.submitting = true
  page.beginSubmit()
  // A message about the previous attempt would seem to be about this one.
  dismissToast(notices.toast)
  let isStored = false
  const { tappedButton } = page.state
  const allowOtherTaps = () => submission.readOnly || interactions.allowOtherTaps()
  allowOtherTaps()
  try {
    const { uniqueCode = '' } = (page.routeEntry.meta.needsEnterprise && pages.unitOf(page)) || {}
    const kind = `${uniqueCode} ${page.route} ${about}`
    const result = await submitAndVerify(send, { ...submission, input, kind, sender: page, page }).finally(allowOtherTaps)
    isStored = result.state === 'saved'
    if (isStored) await stored?.(result.row)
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
