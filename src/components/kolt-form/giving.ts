import type { AnyElement } from './host'

/** Where a value stands: a field of the form, or one in a row. */
export const spotOf = (un: string, row?: string): string => (row ? `${row} ${un}` : un)

/** The same by the key of the field. */
export function spotIn(key: string, row?: string): string {
  const [un = '', child] = key.split('.')
  return child ? spotOf(child, row) : un
}

/** The key of the row that a field stands in. */
export const rowOf = (item: AnyElement): string | undefined => (item as { rowNoId?: string }).rowNoId

/** What has led to a question: when somebody has set it off, and how many answers since, each one set off by the one before. */
export interface Cause {
  since: number
  round: number
}

/** What somebody has given, and when; or what a formula has made of it. */
type Gift = [spot: string, moment: number, isMade: boolean]

/** What an answer sets off may lead back to it, and never settle. */
const mostRounds = 5

/**
 * The order in which somebody gives values to a form: what he gives after he has set a question off stands against its answer.
 * Another record in the form, or an earlier state of it, has one of its own: answers to questions about the one before come too late.
 */
export class Giving {
  /** The present moment, counted in gifts. */
  now: number
  readonly gifts: Map<string, Gift>
  /** While an answer is being written. */
  private answered?: Cause

  constructor(standing: Gift[] = [], now = 0) {
    this.gifts = new Map(standing.map((gift) => [gift[0], gift]))
    this.now = Math.max(now, ...standing.map(([, moment]) => moment))
  }

  /** What leads to the question that is asked now: somebody's hand, or the answer that is being written. */
  get cause(): Cause {
    return this.answered ?? { since: this.now, round: 0 }
  }

  /** So many answers have set each other off that nothing more may follow. */
  get isEndless(): boolean {
    return this.cause.round > mostRounds
  }

  /** Writes the answer to a question: what that sets off counts from the same moment, one round further. */
  goOnFrom(question: Cause | undefined, write: () => void): void {
    const before = this.answered
    if (question) this.answered = { since: question.since, round: question.round + 1 }
    try {
      write()
    } finally {
      this.answered = before
    }
  }

  note(spot: string, isMade = false): void {
    this.gifts.set(spot, [spot, ++this.now, isMade])
  }

  /** Whether he has given it since, or a formula has made it of what he gave. */
  isSince(spot: string, moment: number): boolean {
    return (this.gifts.get(spot)?.[1] ?? 0) > moment
  }

  /** Whether he has given it himself: formulas work out anew all else. */
  isOwnSince(spot: string, moment: number): boolean {
    return this.isSince(spot, moment) && !this.gifts.get(spot)![2]
  }

  /** Whether a formula has made what stands there. */
  isMade(spot: string): boolean {
    return Boolean(this.gifts.get(spot)?.[2])
  }

  /** Whether what stands there is his own: 1 if he has given it, -1 if a formula has made it, 0 if it was there or came otherwise. */
  ownOf(spot: string): number {
    const gift = this.gifts.get(spot)
    return gift ? (gift[2] ? -1 : 1) : 0
  }

  standing(): Gift[] {
    return [...this.gifts.values()]
  }
}
