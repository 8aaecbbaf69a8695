import { pages } from '@/shell/pages'

/** Opens a conversation; its page makes it the current one. */
export async function openConversation(conversationID: string): Promise<void> {
  await pages.open('/pages/im/components/ImChat/index', { conversationID })
}
