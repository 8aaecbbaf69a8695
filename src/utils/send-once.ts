import { CallError } from '@/http/envelope'
import { dialog, showToast } from '@/shell/notices'
import type { Page } from '@/shell/pages'
import { tellFailure } from './telling'

export interface SendOptions {
  /** Tells what is sent from the other things that the page sends: each of them may wait for an answer of its own. */
  about?: string
  /** Said when it is stored; the page then closes, with an empty text in silence. */
  done?: string
  /** Asks the server whether it has stored what was sent without an answer. */
  arrived?: () => Promise<boolean>
  /** Belongs to it and follows once it is stored; until then the page is locked. */
  stored?: () => unknown
  /** It may arrive twice without harm. */
  repeatable?: boolean
}

/** What each page has sent without an answer: the server may have done it. */
const lost = new WeakMap<Page, Set<string>>()

const askAgain = () =>
  dialog({
    content: '上次提交后没有收到服务器的答复，可能已经成功。建议先核实，确定要再次提交吗？',
    confirmText: '再次提交',
  })

/** The answer says whether the server has it; nobody wanted it sent again otherwise. */
async function send(page: Page, work: () => Promise<unknown>, { about = '', arrived, repeatable }: SendOptions): Promise<boolean> {
  const unanswered = lost.get(page) ?? new Set()
  lost.set(page, unanswered)
  if (unanswered.has(about)) {
    if (!arrived && !(await askAgain())) return false
    const isStored = await arrived?.()
    unanswered.delete(about)
    if (isStored) return true
  }
  try {
    await work()
  } catch (failure) {
    if (repeatable || !(failure instanceof CallError && failure.isLost)) throw failure
    if (await arrived?.().catch(() => false)) return true
    unanswered.add(about)
    throw failure
  }
  return true
}

/**
 * Sends what a person has asked for, once, however often he taps. A failure is told where he is by then, and a page that he
 * has left meanwhile comes back with all that was typed. The answer says whether the server has it.
 */
export async function sendOnce(page: Page, work: () => Promise<unknown>, options: string | SendOptions = {}): Promise<boolean> {
  const all = typeof options === 'string' ? { done: options } : options
  if (page.look.sending) return false
  page.look.sending = page.staysBehind = true
  let isStored = false
  try {
    isStored = await send(page, work, all)
    if (isStored) await all.stored?.()
  } catch (failure) {
    page.comeBack()
    tellFailure(failure)
  }
  page.staysBehind = false
  if (isStored && all.done !== undefined) {
    page.unsaved.clear()
    if (all.done) showToast({ title: all.done, type: 'success' })
    page.leave()
  } else {
    page.look.sending = false
    page.settle()
  }
  return isStored
}
