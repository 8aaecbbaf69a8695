import type { ImContactPerson } from '@/http/groups/im'
import { pages } from '@/shell/pages'

const folder = '/pages/im/components/chatSettings'

/** The card of somebody from the directory. */
export async function openCard(person: ImContactPerson): Promise<void> {
  const line = await pages.open(`${folder}/chat-view`)
  line.emit('setPeoData', person)
}

/** The card of the person that the current conversation is with. */
export const openCurrentCard = () => pages.open(`${folder}/chat-view`, { from: 'chat' })
export const openGroupSettings = (groupID: string) => pages.open(`${folder}/chat-settings`, { groupID })
