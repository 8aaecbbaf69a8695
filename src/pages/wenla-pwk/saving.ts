import { parseSubmitResult } from '@/components/kolt-form/formUtils'
import { CallError } from '@/http/envelope'
import { dialog } from '@/shell/notices'
import type { Page } from '@/shell/pages'
import { sendOnce } from '@/utils/send-once'

/** Saves once, and in spite of the server's warnings when the user confirms them. The answer says whether it is stored. */
export async function saveRecord(page: Page, save: (proceed: boolean) => Promise<unknown>): Promise<boolean> {
  let isStored = false
  async function send(proceed = false): Promise<void> {
    try {
      isStored = Boolean(await save(proceed))
    } catch (failure) {
      if (!(failure instanceof CallError) || failure.told || failure.answer.code === undefined) throw failure
      page.comeBack()
      let warning = ''
      parseSubmitResult(failure.answer, { onConfirm: (text) => (warning = text), onError: (text) => page.frame?.toastError(text) })
      if (warning && (await dialog({ content: warning, confirmText: '继续', cancelText: '暂不提交' }))) await send(true)
    }
  }
  await sendOnce(page, () => send(), { repeatable: true })
  return isStored
}
