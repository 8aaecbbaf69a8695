import { Refused } from '@/chat/line'
import { useChat } from '@/chat/kit'
import type { ImContactPerson } from '@/http/groups/im'
import { toast } from '@/shell/notices'
import type { Page } from '@/shell/pages'
import { newId } from '@/shell/system'
import { openConversation } from '@/pages/im/components/ImChat/open'

/** One thing at a time; `refused` stands in place of the service's own words. The answer says whether it is done. */
export async function act(page: Page, work: () => Promise<unknown>, done = '', refused = ''): Promise<boolean> {
  if (page.look.sending) return false
  page.look.sending = true
  try {
    await work()
    toast(done)
    return true
  } catch (failure) {
    toast((failure instanceof Refused && refused) || (failure as Error).message)
    return false
  } finally {
    page.look.sending = false
  }
}

/** The group that a list of people was meant to become: asked for again, it is still the same one. */
const ids = new WeakMap<object, string>()

/** Makes a group of people and shows it. */
export async function startGroup(page: Page, people: ImContactPerson[]): Promise<boolean> {
  if (!people.length) {
    toast('请选择联系人')
    return false
  }
  const id = ids.get(people) ?? newId()
  ids.set(people, id)
  const chat = useChat()
  let groupID = ''
  const isMade = await act(page, async () => {
    const numbers = people.map(({ phone }) => phone)
    groupID = (await chat.createGroup(numbers, '', id)).groupID
  })
  if (isMade && page.isTop) await openConversation(`GROUP${groupID}`)
  return isMade
}
