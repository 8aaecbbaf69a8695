import type { FlowGraph } from './graph'

const letters = '0123456789ABCDEFGHJKMNPQRSTVWXYZ'

/** 10 characters for the time and 16 random ones: sorted ids are sorted by age. */
export function ulid(now = Date.now()): string {
  let time = ''
  for (let rest = now; time.length < 10; rest = Math.floor(rest / 32)) time = letters[rest % 32]! + time
  return time + Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => letters[byte % 32]).join('')
}

/** The id of a new node or branch. */
export const makeId = (): string => `sid${ulid()}`

/** The id of a node that belongs to another one. */
export function makeJointId(graph: FlowGraph, owner: string): string {
  let id = `${owner}-1`
  while (graph.find(id)) id = `${owner}-${ulid()}`
  return id
}
