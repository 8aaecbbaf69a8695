import { storage } from '@/shell/storage'

/** A message as the chat service delivers it. */
export interface ChatMessage {
  ID: string
  conversationID: string
  [field: string]: unknown
}

interface LocalChatHistory {
  chatHistory: ChatMessage[]
}

/** Histories that were not written yet; each is read and written once for all messages of a turn. */
const open = new Map<string, Map<string, ChatMessage>>()

const keyOf = (phone: string, conversationID: string) => `chat_${phone}_${conversationID}.json`

export function readHistory(phone: string, conversationID: string): ChatMessage[] {
  const key = keyOf(phone, conversationID)
  return [...(open.get(key)?.values() ?? storage.get<LocalChatHistory>(key)?.chatHistory ?? [])]
}

/** Puts a message into the history of its conversation, in place of its older self or at the end. */
export function saveMessage(phone: string, message: ChatMessage): void {
  const key = keyOf(phone, message.conversationID)
  let history = open.get(key)
  if (!history) {
    history = new Map(readHistory(phone, message.conversationID).map((old) => [old.ID, old]))
    open.set(key, history)
    setTimeout(() => {
      storage.set(key, { chatHistory: readHistory(phone, message.conversationID) } satisfies LocalChatHistory)
      open.delete(key)
    })
  }
  history.set(message.ID, message)
}
