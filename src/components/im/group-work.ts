import { useChat } from '@/chat/chat'
import { ApiError, serverMessageOf } from '@/http/envelope'
import type { ImContactPerson } from '@/http/groups/im'
import { toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { newId } from '@/shell/system'
import { submitOnce } from '@/submit/submit-once'
import { openConversation } from '@/pages/im/components/ImChat/open'

/** Submits an idempotent request and shows `successText` after a success. `failureText` replaces the server's error message. */
export async function submitWithToast(page: Page, work: () => Promise<unknown>, successText = '', failureText = ''): Promise<boolean> {
  const request = () =>
    work().catch((failure) => {
      throw failureText && serverMessageOf(failure) ? new ApiError({ code: 500, msg: failureText }) : failure
    })
  const isDone = await submitOnce(page, request, { idempotent: true })
  if (isDone) toast(successText)
  return isDone
}

/** The group id for each list of people: a retry uses it again, so that no second group is created. */
const ids = new WeakMap<object, string>()

/** Creates a group of `people` and `partner`, and opens it unless the sheet has been closed since. Returns whether to close the sheet. */
export async function startGroup(
  page: Page,
  people: ImContactPerson[],
  isOpen: () => boolean,
  partner?: ImContactPerson,
): Promise<boolean> {
  const numbers = new Set(people.map(({ phone }) => phone))
  if (partner) numbers.delete(partner.phone)
  if (!numbers.size) {
    toast('请选择联系人')
    return false
  }
  const id = ids.get(people) ?? newId()
  ids.set(people, id)
  const chat = useChat()
  let groupID = ''
  const make = async () => {
    groupID = (await chat.createGroup([...numbers, ...(partner ? [partner.phone] : [])], '', id)).groupID
  }
  // During `stored` the page is still locked, so that nothing can be selected while the conversation opens.
  const stored = () => (page.isTop && isOpen() ? openConversation(`GROUP${groupID}`) : toast('群聊已创建'))
  return (await submitOnce(page, make, { idempotent: true, stored })) && isOpen()
}
