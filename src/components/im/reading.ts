import { watchEffect } from 'vue'
import { useChat } from '@/chat/chat'
import type { Page } from '@/shell/page'

/** Marks the messages of a conversation as read while its page is visible, not behind another page or app. Call it in `created`. */
export function markReadWhileVisible(page: Page, conversationID: string): void {
  watchEffect(() => {
    const chat = useChat()
    if (page.isTop && chat.state.isInFront) void chat.markAsRead(conversationID)
  })
}
