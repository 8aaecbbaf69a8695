import { pages } from '@/shell/pages'

/** Shows a conversation, which becomes the current one with its page. */
export async function openConversation(conversationID: string): Promise<void> {
  await pages.open('/pages/im/components/ImChat/index', { conversationID })
}
