import { reactive, shallowReactive, toRaw } from 'vue'
import type { ChatMessage, Message } from './records'

/** An unsent message stays after the one that was the newest when it was written. */
const placeOf = ({ seq, after = Infinity }: ChatMessage) => seq || after + 0.5

export function inOrder(a: ChatMessage, b: ChatMessage): number {
  const [one, two] = [toRaw(a), toRaw(b)]
  return placeOf(one) - placeOf(two) || one.time - two.time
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
  private known = new Map<string, ChatMessage>()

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
    return this.known.get(ID)
  }

  /** The last message that couldn't be sent. */
  get unsent(): ChatMessage | undefined {
    return this.state.messages.findLast((it) => !toRaw(it).seq && it.status === 'fail')
  }

  /** Adds new messages and updates known ones. */
  add(messages: (Message | ChatMessage)[]): void {
    const { messages: all } = this.state
    const fresh: ChatMessage[] = []
    let isMoved = false
    for (const message of messages) {
      if (message.seq) this.markLoadedFrom(message.seq)
      const stored = message.seq ? { status: 'success' as const, progress: 1 } : {}
      const old = this.known.get(message.ID)
      if (old) {
        if (old.seq !== message.seq) {
          isMoved = true
          // Unsent messages written after it stay after it.
          for (const later of all.slice(all.indexOf(old))) if (!later.seq) later.after = Math.max(later.after ?? Infinity, message.seq)
        }
        Object.assign(old, message, stored)
      } else {
        const flow = message.from === this.userID ? 'out' : 'in'
        const made = reactive({ status: 'success', progress: 1, flow, ...message, ...stored }) as ChatMessage
        this.known.set(message.ID, made)
        fresh.push(made)
      }
    }
    if (!fresh.length && !isMoved) return
    fresh.sort(inOrder)
    if (isMoved) this.state.messages = [...all, ...fresh].sort(inOrder)
    else if (!all.length || inOrder(all.at(-1)!, fresh[0]!) <= 0) this.state.messages = [...all, ...fresh]
    else if (inOrder(fresh.at(-1)!, all[0]!) <= 0) this.state.messages = [...fresh, ...all]
    else this.state.messages = [...all, ...fresh].sort(inOrder)
  }

  remove(ID: string): void {
    this.known.delete(ID)
    this.state.messages = this.state.messages.filter((message) => message.ID !== ID)
  }

  clear(): void {
    this.known.clear()
    this.firstSeq = undefined
    Object.assign(this.state, { messages: [], isCompleted: false })
  }

  /** Keeps the newest messages, and those that weren't sent. */
  trim(count: number): void {
    const { messages } = this.state
    if (messages.length <= count) return
    const left = messages.filter(({ seq }, i) => !seq || i >= messages.length - count)
    this.clear()
    left.forEach((message) => this.known.set(message.ID, message))
    this.firstSeq = left.find(({ seq }) => seq)?.seq
    this.state.messages = left
  }
}
