import { shallowReactive } from 'vue'
import type { ChatMessage } from '@/chat/chat'

/** Messages that are rendered, or replaced by an empty box, together. */
export interface Block {
  key: string
  messages: ChatMessage[]
  /** Loaded above the visible messages: rendered only when the user scrolls near. */
  isAbove?: boolean
}

const blockSize = 3

const hasSameMessages = (a: ChatMessage[], b: ChatMessage[]) => a.length === b.length && a.every((message, i) => message === b[i])

/** Existing blocks keep their boundaries: older and newer messages change only the first or last one. */
export function toBlocks(list: ChatMessage[], before: Block[] = []): Block[] {
  const blocksByFirstMessage = new Map(before.map((block) => [block.messages[0]!, block]))
  const blocks: Block[] = []
  let first = list.findIndex((message) => blocksByFirstMessage.has(message))
  if (first < 0) first = list.length
  // Grouped from the end: only the first block may be incomplete.
  for (let end = first; end > 0; end -= blockSize) blocks.unshift(blockOf(list.slice(Math.max(0, end - blockSize), end), before.length > 0))
  for (let from = first; from < list.length;) {
    const old = blocksByFirstMessage.get(list[from]!)
    let to = from + 1
    while (to < list.length && to - from < blockSize && !blocksByFirstMessage.has(list[to]!)) to++
    const messages = list.slice(from, to)
    if (old && !hasSameMessages(old.messages, messages)) old.messages = messages
    blocks.push(old ?? blockOf(messages))
    from = to
  }
  return blocks
}

const blockOf = (messages: ChatMessage[], isAbove = false): Block => shallowReactive({ key: messages[0]!.ID, messages, isAbove })
