import { perWorld, refuse, type Call } from '../core'
import { people } from '../people'

interface Lock {
  membership: string
  until: number
}

const lockTime = 15 * 60_000
/** Record id → lock. `elapsedMs`: milliseconds that a test has let pass. */
export const locks = perWorld(() => ({ byRecord: new Map<string, Lock>(), elapsedMs: 0 }))
const currentTime = (call: Pick<Call, 'world'>) => Date.now() + locks(call.world).elapsedMs

/** The name of another user who has locked the record. */
export function lockedBy({ world, membership }: Pick<Call, 'world' | 'membership'>, id: string): string | undefined {
  const lock = locks(world).byRecord.get(id)
  if (!lock || lock.until <= currentTime({ world }) || lock.membership === membership.id) return undefined
  const { persons, memberships } = people(world)
  const holder = memberships.find((it) => it.id === lock.membership)
  return persons.find((person) => person.id === holder?.person)?.name ?? '其他人'
}

export function refuseLocked(call: Pick<Call, 'world' | 'membership'>, id: string): void {
  const holder = lockedBy(call, id)
  if (holder) refuse(`数据已被${holder}锁定，请稍后再试`)
}

/** Locks the record, or extends the lock to 15 minutes from now. */
export function lock(call: Pick<Call, 'world' | 'membership'>, id: string): void {
  refuseLocked(call, id)
  locks(call.world).byRecord.set(id, { membership: call.membership.id, until: currentTime(call) + lockTime })
}

/** Locks a sample record for a colleague, without an end. */
export function lockPermanently({ world, unit }: Pick<Call, 'world' | 'unit'>, id: string, name: string): void {
  const { persons, memberships } = people(world)
  const membership = memberships.find((it) => it.unit === unit.id && persons.find((person) => person.id === it.person)?.name === name)
  if (membership) locks(world).byRecord.set(id, { membership: membership.id, until: Infinity })
}

export function unlock(call: Pick<Call, 'world' | 'membership'>, id: string): void {
  refuseLocked(call, id)
  locks(call.world).byRecord.delete(id)
}
