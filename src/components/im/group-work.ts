import { useChat } from '@/chat/chat'
import { ApiError, serverMessageOf } from '@/http/envelope'
import type { ImContactPerson } from '@/http/groups/im'
import { toast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { newId } from '@/shell/system'
import { submitOnce } from '@/submit/submit-once'
import { openConversation } from '@/pages/im/components/ImChat/open'

/** Does something that can be asked for again without harm, and says so; `refused` stands in place of the service's own words. */
export async function submitWithToast(page: Page, work: () => Promise<unknown>, done = '', refused = ''): Promise<boolean> {
  const asked = () =>
    work().catch((failure) => {
      throw refused && serverMessageOf(failure) ? new ApiError({ code: 500, msg: refused }) : failure
    })
  const isDone = await submitOnce(page, asked, { idempotent: true })
  if (isDone) toast(done)
  return isDone
}

/** The group that a list of people was meant to become: asked for again, it is still the same one. */
const ids = new WeakMap<object, string>()

/**
 * Makes a group of the chosen people, and of somebody who belongs to it anyway, and shows it, unless their sheet has been closed
 * meanwhile. Tells whether that is to be closed now.
 */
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
  // Nobody is ticked any more while its conversation opens.
  const stored = () => (page.isTop && isOpen() ? openConversation(`GROUP${groupID}`) : toast('群聊已创建'))
  return (await submitOnce(page, make, { idempotent: true, stored })) && isOpen()
}
