import { over, type Delivery } from '@/components/kolt-form/delivery'
import { parseSubmitResult } from '@/components/kolt-form/formUtils'
import type { SentRecord } from '@/components/kolt-form/sent-record'
import { CallError } from '@/http/envelope'
import type { RecordSaveReply } from '@/http/groups/form'
import { dialog } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { sendOnce } from '@/sending/send-once'

/** Saves once, and in spite of the server's warnings when the user confirms them. Nothing comes back when it is not stored. */
export async function saveRecord(
  page: Page,
  delivery: Pick<Delivery, 'send' | 'newerThan'>,
  given: SentRecord,
): Promise<RecordSaveReply | undefined> {
  let reply: RecordSaveReply | undefined
  async function send(sent = given, proceed = false): Promise<void> {
    try {
      reply = await delivery.send(sent, proceed)
      if (!reply) page.comeBack()
    } catch (failure) {
      if (!(failure instanceof CallError) || failure.told || failure.answer.code === undefined) throw failure
      page.comeBack()
      let warning = ''
      parseSubmitResult(failure.answer, { onConfirm: (text) => (warning = text), onError: (text) => page.frame?.toastError(text) })
      if (!warning || !(await dialog({ content: warning, confirmText: '继续', cancelText: '暂不提交' }))) return
      // Of what else there is to warn, the server speaks once it has the right version.
      const newer = await delivery.newerThan(sent.record).catch(() => undefined)
      await send(newer ? over(newer, sent) : sent, !newer)
    }
  }
  await sendOnce(page, () => send(), { repeatable: true })
  return reply
}
