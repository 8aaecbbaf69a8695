/*
 * Saves a record and leads the user through the server's warnings. The inner `send` calls itself
 * after a confirmed warning until the record is stored, refused or given up. `submitOnce` wraps
 * this whole chain, not the single requests, and the outcome reaches the caller through the shared
 * `reply`.
 */
import { withVersionOf, type RecordSaver } from '@/components/kolt-form/record-saver'
import { parseSubmitResult } from '@/components/kolt-form/formUtils'
import type { SentRecord } from '@/components/kolt-form/sent-record'
import { ApiError } from '@/http/envelope'
import type { RecordSaveReply } from '@/http/groups/form'
import { dialog } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { submitOnce } from '@/submit/submit-once'

/** Saves once. After a warning, the user decides whether to save anyway. Undefined if nothing was stored. */
export async function saveRecord(
  page: Page,
  saver: Pick<RecordSaver, 'send' | 'newerThan'>,
  original: SentRecord,
): Promise<RecordSaveReply | undefined> {
  let reply: RecordSaveReply | undefined
  async function send(sent = original, proceed = false): Promise<void> {
    try {
      reply = await saver.send(sent, proceed)
      if (!reply) page.showAgain()
    } catch (failure) {
      // Failures without a code from the server, or already reported ones, are passed on; the rest
      // may hold a warning to confirm.
      if (!(failure instanceof ApiError) || failure.isReported || failure.response.code === undefined) throw failure
      page.showAgain()
      let warning = ''
      // The warning is read right after this call, so the callbacks must run before it returns. An
      // error text is just displayed, which leaves `warning` empty and ends the attempt.
      parseSubmitResult(failure.response, { onConfirm: (text) => (warning = text), onError: (text) => page.frame?.toastError(text) })
      if (!warning || !(await dialog({ content: warning, confirmText: '继续', cancelText: '暂不提交' }))) return
      // Saves on top of a newer version without skipping other warnings.
      const newer = await saver.newerThan(sent.record).catch(() => undefined)
      // With a newer version, the record is sent again on top of it and further warnings still
      // stop it. Without one, the same record goes out with `proceed` set.
      await send(newer ? withVersionOf(newer, sent) : sent, !newer)
    }
  }
  await submitOnce(page, () => send(), { idempotent: true })
  return reply
}
