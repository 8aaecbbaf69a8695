import { isEqual } from '@/submit/comparing'
import { maxChoicesOf, splitKeys, takesSeveral } from './choices'
import { isEmpty } from './collected-values'
import { valueKindOf } from './elementTypes'
import { isDataField, parseJson } from './formUtils'
import { positionKey, type InputLog } from './input-log'
import { filledFields } from './filled-fields'
import type { AnyElement, FillingQuote } from './form-types'
import { holdsFiles, isGrid, maxFilesOf, namesOf } from './media'
import { wasQuoted } from './quotes'
import { fieldKey } from './rights'
import type { FieldValue } from './types'

type Field = Pick<AnyElement, 'elementName' | 'elementConfig'> & { parentWidgetId?: string }

interface ComparisonInput {
  /** By unique name. */
  fields: Record<string, Field | undefined>
  /** The values when the request was sent; without them, every difference counts as a change in the response. */
  sent?: readonly FieldValue[]
}

type CurrentValues = Record<string, { formElements: FieldValue; changed?: boolean } | undefined>

interface Difference {
  incoming: FieldValue
  own: FieldValue
  /** Set if both have changed the value: fields with several entries combine them, others keep the user's value. */
  merged?: FieldValue
}

function differences(response: readonly FieldValue[], current: CurrentValues, { fields, sent = [] }: ComparisonInput): Difference[] {
  const before = new Map(sent.map((value) => [value.un, value]))
  return response.flatMap((incoming) => {
    const { un } = incoming
    const own = current[un]?.formElements
    if (!own) return []
    const base = before.get(un) ?? own
    // Almost all cells of a large table return here.
    if (isSameValue(incoming, base) || un === 'row_no' || !isDataField(un)) return []
    return { incoming, own, merged: isSameValue(own, base) ? undefined : merge(fields[un], own, base, incoming) }
  })
}

/** The values to write into a form or row, from a response or a newer version. */
export const findChanges = (response: readonly FieldValue[], current: CurrentValues, comparison: ComparisonInput): FieldValue[] =>
  differences(response, current, comparison).flatMap(({ incoming, own, merged = incoming }) => (isSameValue(merged, own) ? [] : merged))

/** The state on which a response, or a newer version of the record, is based. */
interface Basis {
  /** The values when the request was sent or the record loaded. */
  values?: readonly FieldValue[]
  /** Input after this logical time takes precedence. */
  since?: number
  /** Saved by others: is merged with the user's input. */
  isNewer?: boolean
}

/**
 * The values to write into a form or row, without those that would overwrite newer input. `mayFill` tells whether a formula may then fill a
 * field: not if the field was just written, is filled by this `quote`, or was entered by the user since. With `isNewer`, it may only fill
 * fields that were changed here.
 */
export function findWritableChanges(
  response: readonly FieldValue[],
  current: CurrentValues,
  { fields, inputLog, row }: Pick<ComparisonInput, 'fields'> & { inputLog: InputLog; row?: string },
  { values: sent, since = Infinity, isNewer = false }: Basis = {},
  quote?: FillingQuote,
): { changes: FieldValue[]; mayFill: (un: string) => boolean } {
  // A quoted number replaces one that a formula has calculated. One that the server has computed doesn't: from it, the formula would change
  // the number that the user has entered.
  const isNewerHere = (position: string) => (quote ? inputLog.hasUserEntrySince(position, since) : inputLog.hasEntrySince(position, since))
  const changes = findChanges(response, current, { fields, sent }).filter(({ un }) => isNewer || !isNewerHere(positionKey(un, row)))
  const changedFields = new Set(changes.map(({ un }) => un))
  // A quote may lack a number that it has filled before: a formula then calculates it, unless the quote only clears fields.
  const isClearing = changes.every(({ rv }) => isEmpty(rv))
  const isInResponse = (un: string) => response.some((value) => value.un === un && (isClearing || !isEmpty(value.rv)))
  const quotedKeys = quote ? filledFields(quote.functionId) : []
  const isQuoted = (un: string) => isInResponse(un) && quotedKeys.includes(fieldKey({ un, parentWidgetId: fields[un]?.parentWidgetId }))
  const isUntouched = (un: string) => !changedFields.has(un) && !isQuoted(un) && !inputLog.hasUserEntrySince(positionKey(un, row), since)
  return { changes, mayFill: (un) => isUntouched(un) && (!isNewer || Boolean(current[un]?.changed)) }
}

/**
 * Other users' values that the user's own replace. Equal numbers count as well, unless a quote has filled them in: if two users have both
 * counted 3, there are 6.
 */
export const findOverwrittenValues = (response: readonly FieldValue[], current: CurrentValues, comparison: ComparisonInput): FieldValue[] =>
  differences(response, current, comparison).flatMap(({ incoming, own, merged }) => {
    const isCounted = valueKindOf(comparison.fields[incoming.un]?.elementName ?? '') === 'number' && !wasQuoted(own)
    return merged === own && (isCounted || !isSameValue(incoming, own)) ? incoming : []
  })

const isSameValue = (a: FieldValue, b: FieldValue) => a === b || (isEqual(a.sv, b.sv) && isEqual(a.rv, b.rv))

function merge(field: Field | undefined, own: FieldValue, base: FieldValue, incoming: FieldValue): FieldValue {
  if (field && isGrid(field)) return mergeGrid(own, base, incoming)
  const maxEntries = field ? maxEntriesOf(field) : 1
  if (maxEntries === 1) return own
  const isIn = (entries: Entry[], { key }: Entry) => entries.some((it) => it.key === key)
  const [mine, before, others] = [entriesOf(own), entriesOf(base), entriesOf(incoming)]
  const keptEntries = mine.filter((it) => isIn(others, it) || !isIn(before, it))
  const added = others.filter((it) => !isIn(before, it) && !isIn(mine, it))
  return valueOf(own.un, [...keptEntries, ...added].slice(0, maxEntries), field!)
}

/** In a grid of pictures, each cell is merged separately. */
function mergeGrid(own: FieldValue, base: FieldValue, incoming: FieldValue): FieldValue {
  const [mine = [], before = [], others = []] = [own, base, incoming].map(({ sv }) => splitKeys(sv))
  const cells = mine.length > others.length ? mine : others
  const ids = cells.map((_, i) => ((mine[i] ?? '') === (before[i] ?? '') ? others[i] : mine[i]) ?? '')
  return { ...own, sv: ids.some(Boolean) ? ids.join() : '' }
}

function maxEntriesOf(field: Field): number {
  if (holdsFiles(field)) return maxFilesOf(field)
  if (valueKindOf(field.elementName) === 'choice') return maxChoicesOf(field)
  return takesSeveral(field) ? Infinity : 1
}

interface Entry {
  key: string
  /** Persons are stored as records, anything else as keys. */
  stored: string | { sourceId?: string }
  name: string
}

function entriesOf({ sv, rv }: FieldValue): Entry[] {
  const stored = parseJson<Entry['stored'][] | undefined>(sv, undefined)
  const list = Array.isArray(stored) ? stored : splitKeys(sv)
  const names = namesOf(rv, list.length)
  return list.map((it, i) => ({ key: String(typeof it === 'object' ? it.sourceId : it), stored: it, name: names[i] ?? '' }))
}

function valueOf(un: string, entries: Entry[], { elementName }: Field): FieldValue {
  const stored = entries.map((it) => it.stored)
  const sv = valueKindOf(elementName) === 'persons' && stored.length ? JSON.stringify(stored) : stored.join()
  return { un, sv, rv: entries.map(({ name }) => name).join() }
}
