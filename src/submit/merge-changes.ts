import { quiet, background, type ApiCallOptions } from '@/http/endpoints'
import { dialog } from '@/shell/notices'
import { isNothing } from '@/utils/checks'
import { isRecord } from '@/utils/clone'
import { containsValues, isEqual } from './comparing'
import type { ReadBack, Check } from './submit-and-verify'

type Rows = readonly unknown[]
/** Persons have a `sourceId` instead of an `id`. */
const keyOf = (it: unknown) => (isRecord(it) ? it.id || it.sourceId || undefined : it)
const hasKey = (it: unknown) => keyOf(it) !== undefined
const findRow = (rows: Rows, like: unknown) => rows.find((it) => hasKey(it) && keyOf(it) === keyOf(like))
const asRows = (it: unknown): Rows | undefined => (Array.isArray(it) ? it : isNothing(it) ? [] : undefined)

/** Asks whether the user's changes should overwrite conflicting ones. */
export const confirmOverwrite = () =>
  dialog({ content: '您修改的内容已在别处改过，继续将以您填写的为准', confirmText: '继续', cancelText: '暂不提交' })

const confirmSaveAsNew = () =>
  dialog({ content: '原来的内容已在别处删除，是否另存为新的一条？', confirmText: '另存', cancelText: '暂不提交' })

/** Groups of fields that belong together: a change of one counts as a change of all. */
type FieldGroups = readonly (readonly string[])[]

interface Merging {
  fieldGroups?: FieldGroups
  /** Called if another user has changed the same value. */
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

/** Merges a list row by row: rows that the user has added, changed or deleted don't affect those of others. */
function mergeRows(now: Rows, base: Rows, own: Rows, merging: Merging): Rows {
  const { onConflict } = merging
  const mergedRows = now.flatMap((it) => {
    const [old, ownRow] = [findRow(base, it), findRow(own, it)]
    if (old === undefined) return [it]
    if (ownRow !== undefined) return [threeWayMerge(it, old, ownRow, merging)]
    if (!isEqual(it, old)) onConflict?.()
    return []
  })
  const added = own.filter((it) => {
    if (findRow(now, it) !== undefined) return false
    const old = findRow(base, it)
    const isChanged = !isEqual(it, old)
    if (old !== undefined && isChanged) onConflict?.()
    return isChanged
  })
  return [...mergedRows, ...added]
}

/**
 * Three-way merge: applies the changes from `base` to `own` on top of `now`. Records are merged field by field, lists row by row; a nested
 * record without an `id` is one value.
 */
export function threeWayMerge<T>(now: T, base: T, own: T, merging: Merging = {}): T {
  if (isEqual(own, base) || isEqual(own, now)) return now
  if (isEqual(now, base)) return own
  const [rows, old, ownRows] = [asRows(now), asRows(base), asRows(own)]
  if (rows?.every(hasKey) && old && ownRows) {
    // A row that was saved without a response has an id now.
    const addedRows = rows.filter((it) => findRow(old, it) === undefined)
    const withSavedId = (it: unknown) => (hasKey(it) ? it : (addedRows.find((row) => containsValues(row, it)) ?? it))
    const before = old.map(withSavedId)
    if (before.every(hasKey)) return mergeRows(rows, before, ownRows.map(withSavedId), merging) as T
  }
  if (isRecord(own) && isRecord(base) && isRecord(now) && own.id !== undefined) return mergeFields(now, base, own, merging) as T
  merging.onConflict?.()
  return own
}

interface MergeOptions<T> {
  /** The record as the page loaded it, before any change. */
  base: T
  /**
   * Loads the server's current record in the same form; nothing if it was deleted. Pass on `options`: before the submit, they report an
   * expired login.
   */
  read: (options: ApiCallOptions) => Promise<T | undefined>
  fieldGroups?: FieldGroups
  /** The record was deleted, and the user wants to save a new one, which needs another submit. */
  saveAsNew?: () => void
}

/**
 * Options for `submitOnce` when the user edits a saved record: merges the user's changes into the server's current record and submits the
 * result. A submit without a response is found by these changes. `input` must be the changed form.
 */
export function mergeChanges<T extends object>({
  base,
  read,
  fieldGroups,
  saveAsNew,
}: MergeOptions<T>): { check: Check<T>; readBack: ReadBack<T> } {
  const applyChanges = (now: T, from: T, own: T, onConflict?: () => void) => mergeFields(now, from, own, { fieldGroups, onConflict }) as T
  const includesChanges = (own: T, now: T) => isEqual(applyChanges(now, base, own), now)
  const check = async (own: T, earlier?: T) => {
    const now = await read(quiet)
    if (!now) {
      if (await confirmSaveAsNew()) saveAsNew?.()
      return false
    }
    // If the user's earlier submit was saved without a response, the changes start from there.
    const from = earlier && includesChanges(earlier, now) ? earlier : base
    let hasConflict = false
    const merged = applyChanges(now, from, own, () => (hasConflict = true))
    return hasConflict && !(await confirmOverwrite()) ? false : merged
  }
  const readBack = async (own: T) => {
    const now = await read(background)
    return now && includesChanges(own, now)
  }
  return { check, readBack }
}
