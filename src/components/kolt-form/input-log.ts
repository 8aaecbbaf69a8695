import type { AnyElement } from './form-types'

/** Identifies a field of the form, or a cell of a row. */
export const positionKey = (un: string, row?: string): string => (row ? `${row} ${un}` : un)

/** The position of a field or cell from its key, "subform.field" for a cell. */
export function positionKeyOfField(key: string, row?: string): string {
  const [un = '', child] = key.split('.')
  return child ? positionKey(child, row) : un
}

/** The key of the row that contains a field. */
export const rowOf = (item: AnyElement): string | undefined => (item as { rowNoId?: string }).rowNoId

/** Why a request is made: the logical time of the user's input, and the number of responses since, each triggered by the previous one. */
export interface Cause {
  since: number
  round: number
}

/**
 * A value that the user has entered, or that a formula has calculated, with the logical time. `'fromResponse'`: it was calculated from a
 * response or a default value, not from the user's input.
 */
type InputEntry = [position: string, moment: number, isCalculated: boolean | 'fromResponse']

/** Values can depend on each other in a circle, so that requests would never end. */
const maxRounds = 5

/**
 * The order in which the user enters values: input takes precedence over the responses to earlier requests. A rebuilt form or a restored
 * state has a new log, so that responses for the previous one are ignored.
 */
export class InputLog {
  /** Increases with each entry. */
  logicalTime: number
  readonly entries: Map<string, InputEntry>
  /** Set while a response is being written. */
  private responseCause?: Cause

  constructor(standing: InputEntry[] = [], now = 0) {
    this.entries = new Map(standing.map((entry) => [entry[0], entry]))
    this.logicalTime = Math.max(now, ...standing.map(([, moment]) => moment))
  }

  /** The cause of a request that is made now: the user's input, or the response that is being written. */
  get cause(): Cause {
    return this.responseCause ?? { since: this.logicalTime, round: 0 }
  }

  /** Too many responses have triggered each other: no further request may follow. */
  get hasReachedRoundLimit(): boolean {
    return this.cause.round > maxRounds
  }

  /** Writes a response. What it triggers keeps its `since`, with the next `round`. */
  runAsResponseTo(cause: Cause | undefined, write: () => void): void {
    const before = this.responseCause
    if (cause) this.responseCause = { since: cause.since, round: cause.round + 1 }
    try {
      write()
    } finally {
      this.responseCause = before
    }
  }

  /** Values that are entered together, such as a copied row, have the same time. */
  note(positions: string | readonly string[], isCalculated = false): void {
    this.logicalTime++
    for (const position of [positions].flat()) this.entries.set(position, [position, this.logicalTime, isCalculated])
  }
  /** Marks values as calculated. Unlike after `note`, they don't count as newer: a failed quote that fills them is still repeated. */
  noteRecalculated(positions: readonly string[], isFromResponse = false): void {
    for (const position of positions) {
      const [, moment, isCalculated] = this.entries.get(position) ?? [position, 0, false]
      this.entries.set(position, [position, moment, isCalculated === true || !isFromResponse || 'fromResponse'])
    }
  }

  /** Whether the value was entered since, or calculated from input by a formula. */
  hasEntrySince(position: string, moment: number): boolean {
    return (this.entries.get(position)?.[1] ?? 0) > moment
  }

  /** Like `hasEntrySince`, but only for the user's own input: formulas recalculate everything else. */
  hasUserEntrySince(position: string, moment: number): boolean {
    return this.hasEntrySince(position, moment) && !this.entries.get(position)![2]
  }

  /**
   * The fields that the user has entered since, in the order of input. `mayFill` tells whether the formulas of a field may fill another one:
   * not if the user has entered that one together with it or later.
   */
  enteredSince<Item extends AnyElement>(
    moment: number,
    fields: readonly Item[],
    row?: string,
  ): { item: Item; mayFill: (un: string) => boolean }[] {
    // Otherwise, if the server always computes another value than a formula, the requests never end.
    if (this.hasReachedRoundLimit) return []
    const timeOf = (un: string) => this.entries.get(positionKey(un, row))![1]
    return fields
      .filter(({ un }) => this.hasUserEntrySince(positionKey(un, row), moment))
      .sort((a, b) => timeOf(a.un) - timeOf(b.un))
      .map((item) => ({ item, mayFill: (un) => !this.hasUserEntrySince(positionKey(un, row), timeOf(item.un) - 1) }))
  }

  /** Whether a formula has calculated the value from the user's input. */
  isCalculated(position: string): boolean {
    return this.entries.get(position)?.[2] === true
  }

  /** The logical time if the user has entered the value, -1 if a formula has calculated it, otherwise 0. */
  inputRankOf(position: string): number {
    const [, moment, isCalculated] = this.entries.get(position) ?? [position, 0, false]
    return isCalculated ? -1 : moment
  }

  serialize(): InputEntry[] {
    return [...this.entries.values()]
  }
}
