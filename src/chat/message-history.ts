import { reactive, shallowReactive, toRaw } from 'vue'
import type { ChatMessage, Message } from './records'

/** An unsent message stays after the one that was the newest when it was written. */
const sortKeyOf = ({ seq, after = Infinity }: ChatMessage) => seq || after + 0.5

export function compareMessages(a: ChatMessage, b: ChatMessage): number {
  const [one, two] = [toRaw(a), toRaw(b)]
  return sortKeyOf(one) - sortKeyOf(two) || one.time - two.time
}

/** The loaded messages of one conversation. */
export class MessageHistory {
  readonly state = shallowReactive({
    /** In order; each message is reactive. */
    messages: [] as ChatMessage[],
    /** There are no older ones. */
    isCompleted: false,
    isLoading: false,
    failure: undefined as unknown,
  })
  private messagesById = new Map<string, ChatMessage>()

  constructor(
    readonly conversationID: string,
    private userID: string,
  ) {}

  /** All messages from this one on are loaded, except those removed on this phone. */
  firstSeq?: number

  markLoadedFrom(seq: number): void {
    this.firstSeq = Math.min(seq, this.firstSeq ?? Infinity)
  }

  find(ID: string): ChatMessage | undefined {
    return this.messagesById.get(ID)
  }

  /** The last message that couldn't be sent. */
  get unsent(): ChatMessage | undefined {
    return this.state.messages.findLast((it) => !toRaw(it).seq && it.status === 'fail')
  }

  /** Adds new messages and updates known ones. */
  add(messages: (Message | ChatMessage)[]): void {
    const { messages: all } = this.state
    const addedMessages: ChatMessage[] = []
    let isMoved = false
    for (const message of messages) {
      if (message.seq) this.markLoadedFrom(message.seq)
      const stored = message.seq ? { status: 'success' as const, progress: 1 } : {}
      const old = this.messagesById.get(message.ID)
      if (old) {
        if (old.seq !== message.seq) {
          isMoved = true
          // Unsent messages written after it stay after it.
          for (const later of all.slice(all.indexOf(old))) if (!later.seq) later.after = Math.max(later.after ?? Infinity, message.seq)
        }
        Object.assign(old, message, stored)
      } else {
        const flow = message.from === this.userID ? 'out' : 'in'
        const created = reactive({ status: 'success', progress: 1, flow, ...message, ...stored }) as ChatMessage
        this.messagesById.set(message.ID, created)
        addedMessages.push(created)
      }
    }
    if (!addedMessages.length && !isMoved) return
    addedMessages.sort(compareMessages)
    if (isMoved) this.state.messages = [...all, ...addedMessages].sort(compareMessages)
    else if (!all.length || compareMessages(all.at(-1)!, addedMessages[0]!) <= 0) this.state.messages = [...all, ...addedMessages]
    else if (compareMessages(addedMessages.at(-1)!, all[0]!) <= 0) this.state.messages = [...addedMessages, ...all]
    else this.state.messages = [...all, ...addedMessages].sort(compareMessages)
  }

  remove(ID: string): void {
    this.messagesById.delete(ID)
    this.state.messages = this.state.messages.filter((message) => message.ID !== ID)
  }

  clear(): void {
    this.messagesById.clear()
    this.firstSeq = undefined
    Object.assign(this.state, { messages: [], isCompleted: false })
  }

  /** Keeps the newest messages, and those that weren't sent. */
  trim(count: number): void {
    const { messages } = this.state
    if (messages.length <= count) return
    const remaining = messages.filter(({ seq }, i) => !seq || i >= messages.length - count)
    this.clear()
    remaining.forEach((message) => this.messagesById.set(message.ID, message))
    this.firstSeq = remaining.find(({ seq }) => seq)?.seq
    this.state.messages = remaining
  }
}
