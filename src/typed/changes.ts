import { isRecord } from '@/utils/clone'

/** What a person has changed of a form, as against what the form filled in by itself. */
export interface Changes {
  made(): boolean
  /** What stands there now was not typed, or is stored. */
  settle(): void
}

export function changesOf(read: () => unknown): Changes {
  const write = () => JSON.stringify(read())
  let settled = write()
  return {
    made: () => write() !== settled,
    settle: () => void (settled = write()),
  }
}

const text = (it: unknown) => JSON.stringify(it)
const keyOf = (it: unknown) => (isRecord(it) ? it.id : it)
const find = (list: readonly unknown[], like: unknown) => {
  const key = keyOf(like)
  return key === undefined ? undefined : list.find((it) => keyOf(it) === key)
}

/**
 * A record as it is now, with what somebody has changed of it since it was `base`. Records that have an `id` take it field by
 * field, lists row by row; anything else is one value.
 */
export function withChanges<T>(now: T, base: T, own: T): T {
  if (text(own) === text(base)) return now
  if (Array.isArray(own) && Array.isArray(base) && Array.isArray(now)) {
    const kept = now.flatMap((it) => {
      const [old, mine] = [find(base, it), find(own, it)]
      if (old === undefined) return [it]
      return mine === undefined ? [] : [withChanges(it, old, mine)]
    })
    const added = own.filter((it) => find(now, it) === undefined && text(it) !== text(find(base, it)))
    return [...kept, ...added] as T
  }
  if (!isRecord(own) || !isRecord(base) || !isRecord(now) || own.id === undefined) return own
  return { ...now, ...Object.fromEntries(Object.keys(own).map((name) => [name, withChanges(now[name], base[name], own[name])])) }
}
