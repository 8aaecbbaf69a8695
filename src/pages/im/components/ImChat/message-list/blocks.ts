import { shallowReactive } from 'vue'
import type { ChatMessage } from '@/chat/chat'

/** Messages that are drawn, or left out of the drawing, together. */
export interface Block {
  key: string
  messages: ChatMessage[]
  /** Drawn when somebody comes near: it was loaded above those that are seen. */
  isAbove?: boolean
}

const blockSize = 3

const hasSameMessages = (a: ChatMessage[], b: ChatMessage[]) => a.length === b.length && a.every((message, i) => message === b[i])

/** Blocks keep their limits: what is loaded before or comes after touches only the first or the last one. */
export function toBlocks(list: ChatMessage[], before: Block[] = []): Block[] {
  const blocksByFirstMessage = new Map(before.map((block) => [block.messages[0]!, block]))
  const blocks: Block[] = []
  let first = list.findIndex((message) => blocksByFirstMessage.has(message))
  if (first < 0) first = list.length
  // Older ones are cut from behind, so that full blocks stand at the old limit.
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
