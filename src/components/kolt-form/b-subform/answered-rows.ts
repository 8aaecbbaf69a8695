import type { FillingQuote, SentRow } from '../host'
import { idOf } from '../record-values'
import type { SubformRowValue } from '../types'

/**
 * Which of the rows that were sent each row of an answer is, by its key: the one with its id, else the one at its place, less the
 * rows above that others have added since the form was read. Those themselves are none of them.
 */
export function keysOf(answer: readonly SubformRowValue[], places: readonly number[], sent: Map<number, SentRow>): (string | undefined)[] {
  const ids = answer.map(idOf)
  const known = new Map([...sent.values()].map(({ key, values }) => [idOf({ formElements: values }), key]))
  const others = places.filter((_, i) => ids[i] && !known.has(ids[i]))
  const named = new Set(ids.map((id) => id && known.get(id)))
  return places.map((place, i) => {
    if (ids[i]) return known.get(ids[i])
    const key = sent.get(place - others.filter((other) => other < place).length)?.key
    return named.has(key) ? undefined : key
  })
}

interface QuotedRows {
  /** The keys of the rows by their places in the answer; the new ones have none. */
  keys: (string | undefined)[]
  /** The quote was for a row at whose place the server has that of somebody else by now, and has filled that one. */
  isMisplaced: boolean
}

type Places = Pick<FillingQuote, 'insertSubDatas' | 'updateSubDatas'>

export function quotedRows(answer: SubformRowValue[], quote: Places, table: string, sent: SentRow[]): QuotedRows {
  const inserted = new Set(quote.insertSubDatas?.[table])
  const standing = answer.filter((_, place) => !inserted.has(place))
  const found = keysOf(standing, [...standing.keys()], new Map(sent.entries()))
  const meant = sent.map(({ key }) => key)
  const pairs = answer.map((_, place) => (inserted.has(place) ? [] : [found.shift(), meant.shift()]))
  const filled = quote.updateSubDatas?.[table] ?? []
  return { keys: pairs.map(([key]) => key), isMisplaced: filled.some((place) => pairs[place] && pairs[place][0] !== pairs[place][1]) }
}
