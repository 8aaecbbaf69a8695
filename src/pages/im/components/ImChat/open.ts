import { useChat } from '@/chat/kit'
import { pages } from '@/shell/pages'

/** Makes a conversation the current one and shows it. */
export async function openConversation(conversationID: string): Promise<void> {
  useChat().switchTo(conversationID)
  await pages.open('/pages/im/components/ImChat/index')
}
