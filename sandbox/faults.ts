import { perWorld, type World } from './core'

/** What the next answer of a path is to suffer. */
export interface Fault {
  /** The end of an address, where "{0}" stands for any value. */
  path: string
  /** Only "GET" or "POST", where both have the same path. */
  method?: string
  /** Only the call with this `acture`, where one path serves many. */
  command?: string
  /** Milliseconds that pass first. */
  delay?: number
  /** An HTTP status in place of an answer. */
  status?: number
  /** An envelope with this code in place of the answer. */
  code?: number
  msg?: string
  /** The connection breaks before or after the server has done its work. */
  break?: 'before' | 'after'
}

const faults = perWorld((): Fault[] => [])
const bare = (path: string) => path.replace(/\/*(\?.*)?$/, '')
const ending = (path: string) => new RegExp(`${path.replace(/[^\w/{}]/g, '\\$&').replace(/\{\d\}/g, '[^/]+')}$`)

export function setFault(world: World, fault: Fault): void {
  faults(world).push({ ...fault, path: bare(fault.path) })
}

/** The fault that waits for this call; it strikes once. */
export function takeFault(world: World, method: string, path: string, command?: string): Fault | undefined {
  const waiting = faults(world)
  const isMeant = (wanted: string | undefined, it: string | undefined) => !wanted || wanted === it
  const at = waiting.findIndex((fault) => ending(fault.path).test(path) && isMeant(fault.method, method) && isMeant(fault.command, command))
  return at < 0 ? undefined : waiting.splice(at, 1)[0]
}

/** What nothing has suffered from yet. */
export const waitingFaults = (world: World): Fault[] => faults(world)
