import { watchEffect } from 'vue'
import { useChat } from '@/chat/chat'
import type { Page } from '@/shell/page'

/** What comes into a conversation counts as read as long as its page is seen, and not behind another page or app. Called in `created`. */
export function readWhileSeen(page: Page, conversationID: string): void {
  watchEffect(() => {
    const chat = useChat()
    if (page.isTop && chat.state.isInFront) void chat.read(conversationID)
  })
}
