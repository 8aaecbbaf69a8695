import type { AnyElement } from './form-types'

/** Where a value stands: a field of the form, or one in a row. */
export const positionKey = (un: string, row?: string): string => (row ? `${row} ${un}` : un)

/** The same by the key of the field. */
export function positionKeyOfField(key: string, row?: string): string {
  const [un = '', child] = key.split('.')
  return child ? positionKey(child, row) : un
}

/** The key of the row that a field stands in. */
export const rowOf = (item: AnyElement): string | undefined => (item as { rowNoId?: string }).rowNoId

/** What has led to a question: when somebody has set it off, and how many answers since, each one set off by the one before. */
export interface Cause {
  since: number
  round: number
}

/** What somebody has given, and when; or what a formula has made of it. */
type InputEntry = [position: string, moment: number, isCalculated: boolean]

/** What an answer sets off may lead back to it, and never settle. */
const mostRounds = 5

/**
 * The order in which somebody gives values to a form: what he gives after he has set a question off stands against its answer.
 * Another record in the form, or an earlier state of it, has one of its own: answers to questions about the one before come too late.
 */
export class InputLog {
  /** The present moment, counted in entries. */
  logicalTime: number
  readonly entries: Map<string, InputEntry>
  /** While an answer is being written. */
  private responseCause?: Cause

  constructor(standing: InputEntry[] = [], now = 0) {
    this.entries = new Map(standing.map((entry) => [entry[0], entry]))
    this.logicalTime = Math.max(now, ...standing.map(([, moment]) => moment))
  }

  /** What leads to the question that is asked now: somebody's hand, or the answer that is being written. */
  get cause(): Cause {
    return this.responseCause ?? { since: this.logicalTime, round: 0 }
  }

  /** So many answers have set each other off that nothing more may follow. */
  get hasReachedRoundLimit(): boolean {
    return this.cause.round > mostRounds
  }

  /** Writes the answer to a question: what that sets off counts from the same moment, one round further. */
  runAsResponseTo(cause: Cause | undefined, write: () => void): void {
    const before = this.responseCause
    if (cause) this.responseCause = { since: cause.since, round: cause.round + 1 }
    try {
      write()
    } finally {
      this.responseCause = before
    }
  }

  note(position: string, isCalculated = false): void {
    this.entries.set(position, [position, ++this.logicalTime, isCalculated])
  }

  /** Whether he has given it since, or a formula has made it of what he gave. */
  hasEntrySince(position: string, moment: number): boolean {
    return (this.entries.get(position)?.[1] ?? 0) > moment
  }

  /** Whether he has given it himself: formulas work out anew all else. */
  hasUserEntrySince(position: string, moment: number): boolean {
    return this.hasEntrySince(position, moment) && !this.entries.get(position)![2]
  }

  /** Whether a formula has made what stands there. */
  isCalculated(position: string): boolean {
    return Boolean(this.entries.get(position)?.[2])
  }

  /** Whether what stands there is his own: 1 if he has given it, -1 if a formula has made it, 0 if it was there or came otherwise. */
  inputRankOf(position: string): number {
    const entry = this.entries.get(position)
    return entry ? (entry[2] ? -1 : 1) : 0
  }

  serialize(): InputEntry[] {
    return [...this.entries.values()]
  }
}
