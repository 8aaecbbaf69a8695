import type { ServerOf } from '../src/http/endpoints'
import type * as groups from '../src/http/groups'
import type { Person, Membership, Unit } from './records'

/** All records that one test (or everybody who works without `x-sandbox`) sees. */
export class World {
  constructor(readonly name: string) {}

  private last = 0
  /** A new id, never used before in this world. */
  newId(prefix = ''): string {
    return `${prefix}${Date.now().toString(16)}${(++this.last).toString(16).padStart(6, '0')}`
  }
}

/** Here and not beside the server's code, so that a login outlives a change of that. */
export const worlds = new Map<string, World>()
export function worldOf(name = ''): World {
  if (!worlds.has(name)) worlds.set(name, new World(name))
  return worlds.get(name)!
}

/** Records that every world has of its own, made when they are first asked for. */
export function perWorld<T>(make: (world: World) => T): (world: World) => T {
  const kept = new WeakMap<World, T>()
  return (world) => {
    if (!kept.has(world)) kept.set(world, make(world))
    return kept.get(world)!
  }
}

/** A call that needs no login: pictures, banners, the login itself. */
export interface PublicCall {
  world: World
  /** Query and form fields together, as text. */
  fields: Record<string, string>
  /** The values of {0}, {1} … in the path. */
  path: string[]
  /** The body of a call that sends JSON. */
  json: unknown
  /** The uploaded files of a multipart call. */
  files: File[]
  cookies: Record<string, string>
  request: Request
}

/** A call of somebody who is logged in. */
export interface Call extends PublicCall {
  session: Session
  person: Person
  /** The enterprise that `systemid` names; reading it refuses a call that names none. */
  unit: Unit
  /** The caller's place in that enterprise: department, post, roles. */
  membership: Membership
}

export interface Session {
  id: string
  token: string
  person: Person
  /** The enterprise that his calls have named last; those to the market name none. */
  unit?: Unit
}

/** "GET /path/{0}" → what it answers: the `data` of the envelope, or a whole `Response`. */
export type Handlers<C = Call> = Record<`${'GET' | 'POST'} /${string}`, (call: C) => unknown>
type Group = keyof groups.Answers
/** The same, checked against what the app expects of an endpoint group. */
export type HandlersFor<G extends Group, C = Call> = Handlers<C> & ServerOf<(typeof groups)[G], groups.Answers[G], C>
/** What a test can make happen: acting as the other side of an order, finishing a payment … */
export type Controls = Record<string, (world: World, data: Record<string, string>) => unknown>

export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: number,
  ) {
    super(message)
  }
}

/** Ends the call with a refusal that the user reads. */
export function refuse(msg: string, code = 500): never {
  throw new Refusal(msg, code)
}

const common = ['frontEnd', 'systemid', 'version', 'vcode', 'authCode', 'JWT', 'JSESSIONID', 't']
/** The fields of a record that is saved, without what every call carries. */
export const ownFields = (fields: Record<string, string>): Record<string, string> =>
  Object.fromEntries(Object.entries(fields).filter(([name]) => !common.includes(name)))

export const bodyOf = (call: PublicCall) => (call.json ?? call.fields) as Record<string, unknown>
export const text = (value: unknown): string => (typeof value === 'string' || typeof value === 'number' ? String(value).trim() : '')
export const texts = (value: unknown): string[] => (Array.isArray(value) ? value.map(text).filter(Boolean) : [])

/** The record that was found, or a refusal. */
export function ensureFound<T>(record: T | undefined, msg = '记录不存在'): T {
  return record ?? refuse(msg)
}

/** A list answer of the kind that most of the platform gives; the second count is only filled in lists of affairs and quotes. */
export const paged = <T>(list: T[], fields: Record<string, string>) => ({
  aaData: onePage(list, fields),
  iTotalRecords: list.length,
  iTotalDisplayRecords: 0,
})

/** One page of a list, as the fields ask for it (`pageNum` from 1, `pageSize`). */
export function onePage<T>(list: T[], { pageNum = '1', pageSize = '10' }: Record<string, string>): T[] {
  const size = Number(pageSize) || 10
  const from = (Math.max(1, Number(pageNum) || 1) - 1) * size
  return list.slice(from, from + size)
}
