import { isEqual } from '@/submit/comparing'
import { mostChoices, splitKeys, takesSeveral } from './choices'
import { valueKindOf } from './elementTypes'
import { notFormSysFields, parseJson } from './formUtils'
import { positionKey, type InputLog } from './input-log'
import type { AnyElement } from './form-types'
import { holdsFiles, isGrid, mostFiles, namesOf } from './media'
import { wasQuoted } from './quotes'
import type { FieldValue } from './types'

type Field = Pick<AnyElement, 'elementName' | 'elementConfig'>

interface Asked {
  /** What the values belong to. */
  fields: Record<string, Field | undefined>
  /** The values as they were when the question went out; without them, what differs is new. */
  sent?: readonly FieldValue[]
}

type Now = Record<string, { formElements: FieldValue; changed?: boolean } | undefined>

interface Difference {
  theirs: FieldValue
  own: FieldValue
  /** Both have changed it since; what holds several things takes them from both, anything else stays as it stands here. */
  merged?: FieldValue
}

function differences(answer: readonly FieldValue[], now: Now, { fields, sent = [] }: Asked): Difference[] {
  const before = new Map(sent.map((value) => [value.un, value]))
  return answer.flatMap((theirs) => {
    const { un } = theirs
    const own = now[un]?.formElements
    if (!own) return []
    const base = before.get(un) ?? own
    // Nearly all of a large table ends here.
    if (isSameValue(theirs, base) || un === 'row_no' || !notFormSysFields(un)) return []
    return { theirs, own, merged: isSameValue(own, base) ? undefined : merge(fields[un], own, base, theirs) }
  })
}

/** Of an answer to a form or a row, or of a newer state of them: what is to be written there now. */
export const findChanges = (answer: readonly FieldValue[], now: Now, asked: Asked): FieldValue[] =>
  differences(answer, now, asked).flatMap(({ theirs, own, merged = theirs }) => (isSameValue(merged, own) ? [] : merged))

/** What an answer stands on, or a newer state of the record. */
interface Basis {
  /** What stood there when it was asked for, or when the record was read. */
  values?: readonly FieldValue[]
  /** What somebody has given after this moment stands against it. */
  since?: number
  /** Others have stored it: it goes together with what was given here. */
  isNewer?: boolean
}

/**
 * What is to be written into a form or a row, and whether a formula may then fill a field there: neither what has come with it nor what
 * somebody has given himself since, and beside what others have stored only what has changed here.
 */
export function findWritableChanges(
  answer: readonly FieldValue[],
  now: Now,
  { fields, inputLog, row }: Pick<Asked, 'fields'> & { inputLog: InputLog; row?: string },
  { values: sent, since = Infinity, isNewer = false }: Basis = {},
): { changes: FieldValue[]; mayFill: (un: string) => boolean } {
  const changes = findChanges(answer, now, { fields, sent }).filter(
    ({ un }) => isNewer || !inputLog.hasEntrySince(positionKey(un, row), since),
  )
  const brought = new Set(changes.map(({ un }) => un))
  const isFree = (un: string) => !brought.has(un) && !inputLog.hasUserEntrySince(positionKey(un, row), since)
  return { changes, mayFill: (un) => isFree(un) && (!isNewer || Boolean(now[un]?.changed)) }
}

/**
 * What others have written there and is lost, as something else has been written here. Two who have counted three each mean six: of
 * numbers also the same is named, unless a quote has brought it.
 */
export const findOverwrittenValues = (answer: readonly FieldValue[], now: Now, asked: Asked): FieldValue[] =>
  differences(answer, now, asked).flatMap(({ theirs, own, merged }) => {
    const isCounted = valueKindOf(asked.fields[theirs.un]?.elementName ?? '') === 'number' && !wasQuoted(own)
    return merged === own && (isCounted || !isSameValue(theirs, own)) ? theirs : []
  })

const isSameValue = (a: FieldValue, b: FieldValue) => a === b || (isEqual(a.sv, b.sv) && isEqual(a.rv, b.rv))

function merge(field: Field | undefined, own: FieldValue, base: FieldValue, theirs: FieldValue): FieldValue {
  if (field && isGrid(field)) return inPlaces(own, base, theirs)
  const most = field ? mostEntries(field) : 1
  if (most === 1) return own
  const isIn = (entries: Entry[], { key }: Entry) => entries.some((it) => it.key === key)
  const [mine, before, others] = [entriesOf(own), entriesOf(base), entriesOf(theirs)]
  const left = mine.filter((it) => isIn(others, it) || !isIn(before, it))
  const added = others.filter((it) => !isIn(before, it) && !isIn(mine, it))
  return valueOf(own.un, [...left, ...added].slice(0, most), field!)
}

/** Every place in a grid of pictures is a value of its own. */
function inPlaces(own: FieldValue, base: FieldValue, theirs: FieldValue): FieldValue {
  const [mine = [], before = [], others = []] = [own, base, theirs].map(({ sv }) => splitKeys(sv))
  const places = mine.length > others.length ? mine : others
  const ids = places.map((_, i) => ((mine[i] ?? '') === (before[i] ?? '') ? others[i] : mine[i]) ?? '')
  return { ...own, sv: ids.some(Boolean) ? ids.join() : '' }
}

function mostEntries(field: Field): number {
  if (holdsFiles(field)) return mostFiles(field)
  if (valueKindOf(field.elementName) === 'choice') return mostChoices(field)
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
