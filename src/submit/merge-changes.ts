import { quiet, background, type ApiCallOptions } from '@/http/endpoints'
import { dialog } from '@/shell/notices'
import { isNothing } from '@/utils/checks'
import { isRecord } from '@/utils/clone'
import { containsValues, isEqual } from './comparing'
import type { ReadBack, Check } from './submit-and-verify'

type Rows = readonly unknown[]
/** Persons have a `sourceId` in place of an `id`. */
const keyOf = (it: unknown) => (isRecord(it) ? it.id || it.sourceId || undefined : it)
const hasKey = (it: unknown) => keyOf(it) !== undefined
const find = (rows: Rows, like: unknown) => rows.find((it) => hasKey(it) && keyOf(it) === keyOf(like))
const asRows = (it: unknown): Rows | undefined => (Array.isArray(it) ? it : isNothing(it) ? [] : undefined)

/** Somebody else has changed the same; whoever goes on wants his own. */
export const confirmOverwrite = () =>
  dialog({ content: '您修改的内容已在别处改过，继续将以您填写的为准', confirmText: '继续', cancelText: '暂不提交' })

const confirmSaveAsNew = () =>
  dialog({ content: '原来的内容已在别处删除，是否另存为新的一条？', confirmText: '另存', cancelText: '暂不提交' })

/** Fields that only mean something together: whoever changes one of them means all. */
type Together = readonly (readonly string[])[]

interface Merging {
  fieldGroups?: Together
  /** Somebody else has changed the same. */
  onConflict?: () => void
}

function mergeFields(now: Record<string, any>, base: Record<string, any>, own: Record<string, any>, merging: Merging) {
  const { fieldGroups = [], onConflict } = merging
  const merged = { ...now }
  for (const name of Object.keys({ ...now, ...own })) {
    const names = fieldGroups.find((it) => it.includes(name))
    if (!names) {
      merged[name] = threeWayMerge(now[name], base[name], own[name], merging)
      continue
    }
    const read = (it: Record<string, any>) => names.map((one) => it[one] ?? '')
    if (isEqual(read(own), read(base))) continue
    if (!isEqual(read(now), read(base)) && !isEqual(read(now), read(own))) onConflict?.()
    merged[name] = own[name]
  }
  return merged
}

/** A list row by row: whoever adds, changes or deletes one leaves those of others alone. */
function mergeRows(now: Rows, base: Rows, own: Rows, merging: Merging): Rows {
  const { onConflict } = merging
  const kept = now.flatMap((it) => {
    const [old, mine] = [find(base, it), find(own, it)]
    if (old === undefined) return [it]
    if (mine !== undefined) return [threeWayMerge(it, old, mine, merging)]
    if (!isEqual(it, old)) onConflict?.()
    return []
  })
  const added = own.filter((it) => {
    if (find(now, it) !== undefined) return false
    const old = find(base, it)
    const isChanged = !isEqual(it, old)
    if (old !== undefined && isChanged) onConflict?.()
    return isChanged
  })
  return [...kept, ...added]
}

/**
 * Something stored as it is now, with what somebody has changed of it since it was `base`. Records take it field by field, lists
 * row by row; a record inside another one that has no `id` is one value.
 */
export function threeWayMerge<T>(now: T, base: T, own: T, merging: Merging = {}): T {
  if (isEqual(own, base) || isEqual(own, now)) return now
  if (isEqual(now, base)) return own
  const [rows, old, mine] = [asRows(now), asRows(base), asRows(own)]
  if (rows?.every(hasKey) && old && mine) {
    // A row that was stored without an answer has got its id by now.
    const fresh = rows.filter((it) => find(old, it) === undefined)
    const named = (it: unknown) => (hasKey(it) ? it : (fresh.find((row) => containsValues(row, it)) ?? it))
    const before = old.map(named)
    if (before.every(hasKey)) return mergeRows(rows, before, mine.map(named), merging) as T
  }
  if (isRecord(own) && isRecord(base) && isRecord(now) && own.id !== undefined) return mergeFields(now, base, own, merging) as T
  merging.onConflict?.()
  return own
}

interface Stored<T> {
  /** As the page has read it, before anything was changed. */
  base: T
  /** As the server holds it now, in the same form; nothing when it was deleted. Before it goes out, a login that has ended is told. */
  read: (options: ApiCallOptions) => Promise<T | undefined>
  fieldGroups?: Together
  /** It was deleted, and he wants what he has to be stored as a new one: that is another sending. */
  saveAsNew?: () => void
}

/**
 * For whoever has something stored open for change: only his own changes go over what the server holds by now, and the whole is sent
 * as before. What has got no answer is found by them, too. To be spread into the options of `submitOnce`; `given` is the changed form.
 */
export function mergeChanges<T extends object>({
  base,
  read,
  fieldGroups,
  saveAsNew,
}: Stored<T>): { check: Check<T>; readBack: ReadBack<T> } {
  const applyChanges = (now: T, from: T, own: T, onConflict?: () => void) => mergeFields(now, from, own, { fieldGroups, onConflict }) as T
  const includesChanges = (own: T, now: T) => isEqual(applyChanges(now, base, own), now)
  const check = async (own: T, earlier?: T) => {
    const now = await read(quiet)
    if (!now) {
      if (await confirmSaveAsNew()) saveAsNew?.()
      return false
    }
    // What he has stored himself, without an answer, is what he goes on from.
    const from = earlier && includesChanges(earlier, now) ? earlier : base
    let isClash = false
    const merged = applyChanges(now, from, own, () => (isClash = true))
    return isClash && !(await confirmOverwrite()) ? false : merged
  }
  const readBack = async (own: T) => {
    const now = await read(background)
    return now && includesChanges(own, now)
  }
  return { check, readBack }
}
