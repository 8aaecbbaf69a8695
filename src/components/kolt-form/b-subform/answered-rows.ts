import type { FillingQuote, SentRow } from '../form-types'
import { idOf } from '../record-values'
import type { SubformRowValue } from '../types'

/** Groups the rows without a key by the key of the last row above them that has one. */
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
 * The keys of the sent rows to which the rows of a response belong. Saved rows are matched by id; if no row has one, by position. Others
 * may have added rows since the form was loaded, which match none, or deleted some.
 */
export function keysOf(answer: readonly SubformRowValue[], places: readonly number[], sent: Map<number, SentRow>): (string | undefined)[] {
  const ids = answer.map(idOf)
  if (!ids.some(Boolean)) return places.map((place) => sent.get(place)?.key)
  const rows = [...sent.values()].map(({ key, values }) => ({ key, id: idOf({ formElements: values }) }))
  const known = new Map(rows.map(({ id, key }) => [id, id ? key : undefined]))
  const keys = ids.map((id) => known.get(id))
  // New rows return without an id, or all of them with a temporary one. Only in the first case is an unknown id that of another user's row.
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
    // A response may contain only some of them.
    const keyAt = (place: number) => own.find((key) => key === sent.get(place - others.filter((it) => it < place).length)?.key)
    added.forEach((i, nth) => (keys[i] = added.length === own.length ? own[nth] : keyAt(places[i]!)))
  }
  return keys
}

interface QuotedRows {
  /** The keys of the rows by index in the response; new rows have none. */
  keys: (string | undefined)[]
  /** The server has filled another user's row, which is now at the index of the intended one. */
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
