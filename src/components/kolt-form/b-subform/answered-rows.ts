import type { FillingQuote, SentRow } from '../form-types'
import { idOf } from '../record-values'
import type { SubformRowValue } from '../types'

/** Rows by the last one above them that stands on both sides. */
function belowEach<Row>(rows: Row[], keyOf: (row: Row) => string | undefined): Map<string, Row[]> {
  const groups = new Map<string, Row[]>()
  let above = ''
  for (const row of rows) {
    const key = keyOf(row)
    if (key) above = key
    else groups.set(above, [...(groups.get(above) ?? []), row])
  }
  return groups
}

/**
 * Which of the rows that were sent each row of an answer is, by its key. Stored ones are told by their ids; without any, places tell.
 * Others may have added rows since the form was read, which are none of them, and deleted some.
 */
export function keysOf(answer: readonly SubformRowValue[], places: readonly number[], sent: Map<number, SentRow>): (string | undefined)[] {
  const ids = answer.map(idOf)
  if (!ids.some(Boolean)) return places.map((place) => sent.get(place)?.key)
  const rows = [...sent.values()].map(({ key, values }) => ({ key, id: idOf({ formElements: values }) }))
  const known = new Map(rows.map(({ id, key }) => [id, id ? key : undefined]))
  const keys = ids.map((id) => known.get(id))
  // New rows come back without an id, or all of them with one for the time being.
  const isOthers = (i: number) => ids.includes('') && Boolean(ids[i]) && !keys[i]
  const others = places.filter((_, i) => isOthers(i))
  const standing = [...places.keys()].filter((i) => places[i]! >= 0 && !isOthers(i)).sort((a, b) => places[a]! - places[b]!)
  const named = new Set(keys)
  const fresh = belowEach(
    rows.filter(({ id, key }) => !id || named.has(key)),
    ({ id, key }) => (id ? key : undefined),
  )
  for (const [above, added] of belowEach(standing, (i) => keys[i])) {
    const own = (fresh.get(above) ?? []).map(({ key }) => key)
    if (added.length > own.length) continue
    // An answer may name only some of them.
    const keyAt = (place: number) => own.find((key) => key === sent.get(place - others.filter((it) => it < place).length)?.key)
    added.forEach((i, nth) => (keys[i] = added.length === own.length ? own[nth] : keyAt(places[i]!)))
  }
  return keys
}

interface QuotedRows {
  /** The keys of the rows by their places in the answer; the new ones have none. */
  keys: (string | undefined)[]
  /** The quote was for a row at whose place the server has that of somebody else by now, and has filled that one. */
  isMisplaced: boolean
}

type Places = Pick<FillingQuote, 'insertSubDatas' | 'updateSubDatas'>

export function quotedRows(answer: SubformRowValue[], quote: Places, table: string, sent: SentRow[]): QuotedRows {
  const inserted = new Set(quote.insertSubDatas?.[table]?.map(Number))
  const standing = answer.filter((_, place) => !inserted.has(place))
  const found = keysOf(standing, [...standing.keys()], new Map(sent.entries()))
  const meant = sent.map(({ key }) => key)
  const pairs = answer.map((_, place) => (inserted.has(place) ? [] : [found.shift(), meant.shift()]))
  const filled = quote.updateSubDatas?.[table] ?? []
  return { keys: pairs.map(([key]) => key), isMisplaced: filled.some((place) => pairs[place] && pairs[place][0] !== pairs[place][1]) }
}
