import type { ServerOf } from '../src/http/endpoints'
import type * as groups from '../src/http/groups'
import type { Person, Membership, Unit } from './records'

/** All records of one test. Requests without `x-sandbox` share one world. */
export class World {
  constructor(readonly name: string) {}

  private last = 0
  /** A new id, unique in this world. */
  newId(prefix = ''): string {
    return `${prefix}${Date.now().toString(16)}${(++this.last).toString(16).padStart(6, '0')}`
  }
}

/** In this file, so that logins survive when Vite reloads changed server code. */
export const worlds = new Map<string, World>()
export function worldOf(name = ''): World {
  if (!worlds.has(name)) worlds.set(name, new World(name))
  return worlds.get(name)!
}

/** Gives each world its own records, created when they are first needed. */
export function perWorld<T>(make: (world: World) => T): (world: World) => T {
  const valuesByWorld = new WeakMap<World, T>()
  return (world) => {
    if (!valuesByWorld.has(world)) valuesByWorld.set(world, make(world))
    return valuesByWorld.get(world)!
  }
}

/** A request that needs no login, for example for pictures or the login itself. */
export interface PublicCall {
  world: World
  /** Query parameters and form fields together, as text. */
  fields: Record<string, string>
  /** The values of {0}, {1} … in the path. */
  path: string[]
  /** The body of a JSON request. */
  json: unknown
  /** The uploaded files of a multipart request. */
  files: File[]
  cookies: Record<string, string>
  request: Request
}

/** A request of a logged-in user. */
export interface Call extends PublicCall {
  session: Session
  person: Person
  /** The enterprise named by `systemid`; reading it refuses a request that names none. */
  unit: Unit
  /** The user's department, post and roles in that enterprise. */
  membership: Membership
}

export interface Session {
  id: string
  token: string
  person: Person
  /** The enterprise that the user's requests named last; requests to the market name none. */
  unit?: Unit
}

/** "GET /path/{0}" → its handler, which returns the envelope's `data` or a whole `Response`. */
export type Handlers<C = Call> = Record<`${'GET' | 'POST'} /${string}`, (call: C) => unknown>
type Group = keyof groups.Responses
/** Handlers that are checked against the app's response types of an endpoint group. */
export type HandlersFor<G extends Group, C = Call> = Handlers<C> & ServerOf<(typeof groups)[G], groups.Responses[G], C>
/** Commands for tests: acting as the other side of an order, finishing a payment … */
export type Controls = Record<string, (world: World, data: Record<string, string>) => unknown>

export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: number,
  ) {
    super(message)
  }
}

/** Ends the request with an error message for the user. */
export function refuse(msg: string, code = 500): never {
  throw new Refusal(msg, code)
}

const common = ['frontEnd', 'systemid', 'version', 'vcode', 'authCode', 'JWT', 'JSESSIONID', 't']
/** The submitted fields of a record, without those that every request has. */
export const ownFields = (fields: Record<string, string>): Record<string, string> =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !common.includes(name)))

export const bodyOf = (call: PublicCall) => (call.json ?? call.fields) as Record<string, unknown>
export const text = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '')
export const texts = (value: unknown): string[] => (Array.isArray(value) ? value.map(text).filter(Boolean) : [])

/** Returns the record, or refuses the request if there is none. */
export function ensureFound<T>(record: T | undefined, msg = '记录不存在'): T {
  return record ?? refuse(msg)
}

/** The response format of most lists. The second count is only set in lists of affairs and quotes. */
export const paged = <T>(list: T[], fields: Record<string, string>) => ({
  aaData: onePage(list, fields),
  iTotalRecords: list.length,
  iTotalDisplayRecords: 0,
})

/** The page of a list that the fields select (`pageNum` from 1, `pageSize`). */
export function onePage<T>(list: T[], { pageNum = '1', pageSize = '10' }: Record<string, string>): T[] {
  const size = Number(pageSize) || 10
  const from = (Math.max(1, Number(pageNum) || 1) - 1) * size
  return list.slice(from, from + size)
}
