import type { FillingQuote, SentRow } from '../form-types'
import { idOf } from '../record-values'
import type { SubformRowValue } from '../types'

/** Groups the rows without a key by the key of the last row above them that has one. */
function groupByRowAbove<Row>(rows: Row[], keyOf: (row: Row) => string | undefined): Map<string, Row[]> {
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
export function keysOf(
  responseRows: readonly SubformRowValue[],
  positions: readonly number[],
  sent: Map<number, SentRow>,
): (string | undefined)[] {
  const ids = responseRows.map(idOf)
  if (!ids.some(Boolean)) return positions.map((index) => sent.get(index)?.key)
  const rows = [...sent.values()].map(({ key, values }) => ({ key, id: idOf({ formElements: values }) }))
  const keyById = new Map(rows.map(({ id, key }) => [id, id ? key : undefined]))
  const keys = ids.map((id) => keyById.get(id))
  // New rows return without an id, or all of them with a temporary one. Only in the first case is an unknown id that of another user's row.
  const isOthers = (i: number) => ids.includes('') && Boolean(ids[i]) && !keys[i]
  const others = positions.filter((_, i) => isOthers(i))
  const existing = [...positions.keys()].filter((i) => positions[i]! >= 0 && !isOthers(i)).sort((a, b) => positions[a]! - positions[b]!)
  const matchedKeys = new Set(keys)
  const newRowsByKeyAbove = groupByRowAbove(
    rows.filter(({ id, key }) => !id || matchedKeys.has(key)),
    ({ id, key }) => (id ? key : undefined),
  )
  for (const [above, added] of groupByRowAbove(existing, (i) => keys[i])) {
    const newKeys = (newRowsByKeyAbove.get(above) ?? []).map(({ key }) => key)
    if (added.length > newKeys.length) continue
    // A response may contain only some of them.
    const keyAt = (index: number) => newKeys.find((key) => key === sent.get(index - others.filter((it) => it < index).length)?.key)
    added.forEach((i, nth) => (keys[i] = added.length === newKeys.length ? newKeys[nth] : keyAt(positions[i]!)))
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

export function matchQuotedRows(responseRows: SubformRowValue[], quote: Places, table: string, sent: SentRow[]): QuotedRows {
  const inserted = new Set(quote.insertSubDatas?.[table]?.map(Number))
  const existingRows = responseRows.filter((_, index) => !inserted.has(index))
  const matchedKeys = keysOf(existingRows, [...existingRows.keys()], new Map(sent.entries()))
  const sentKeys = sent.map(({ key }) => key)
  const pairs = responseRows.map((_, index) => (inserted.has(index) ? [] : [matchedKeys.shift(), sentKeys.shift()]))
  const filled = quote.updateSubDatas?.[table] ?? []
  return { keys: pairs.map(([key]) => key), isMisplaced: filled.some((index) => pairs[index] && pairs[index][0] !== pairs[index][1]) }
}
