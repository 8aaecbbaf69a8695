import { perWorld, type World } from './core'

/** A fault in the next response of a path. */
export interface Fault {
  /** The end of a path, in which "{0}" matches any value. */
  path: string
  /** "GET" or "POST", if both have the same path. */
  method?: string
  /** The request's `acture`, if one path has many commands. */
  command?: string
  /** Milliseconds before the request is handled. */
  delay?: number
  /** Responds with this HTTP status instead of handling the request. */
  status?: number
  /** Responds with an envelope with this code instead of handling the request. */
  code?: number
  msg?: string
  /** The connection breaks before or after the request was handled. */
  break?: 'before' | 'after'
}

const faults = perWorld((): Fault[] => [])
const normalizePath = (path: string) => path.replace(/\/*(\?.*)?$/, '')
const ending = (path: string) => new RegExp(`${path.replace(/[^\w/{}]/g, '\\$&').replace(/\{\d\}/g, '[^/]+')}$`)

export function setFault(world: World, fault: Fault): void {
  faults(world).push({ ...fault, path: normalizePath(fault.path) })
}

/** Returns the fault for this request, and removes it. */
export function takeFault(world: World, method: string, path: string, command?: string): Fault | undefined {
  const waiting = faults(world)
  const isMeant = (wanted: string | undefined, it: string | undefined) => !wanted || wanted === it
  const at = waiting.findIndex((fault) => ending(fault.path).test(path) && isMeant(fault.method, method) && isMeant(fault.command, command))
  return at < 0 ? undefined : waiting.splice(at, 1)[0]
}

/** Faults that haven't occurred yet. */
export const waitingFaults = (world: World): Fault[] => faults(world)
