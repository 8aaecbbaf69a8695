import type { AnyElement } from './host'

/** Where a value stands: a field of the form, or one in a row. */
export const spotOf = (un: string, row?: string): string => (row ? `${row} ${un}` : un)

/** The key of the row that a field stands in. */
export const rowOf = (item: AnyElement): string | undefined => (item as { rowNoId?: string }).rowNoId

/** The order in which somebody gives values to a form: what he gives after he has set a question off stands against its answer. */
export class Giving {
  private last = 0
  private given = new Map<string, number>()

  get now(): number {
    return this.last
  }

  note(spot: string): void {
    this.given.set(spot, ++this.last)
  }

  isSince(spot: string, moment: number): boolean {
    return (this.given.get(spot) ?? 0) > moment
  }

  standing(): [spot: string, moment: number][] {
    return [...this.given]
  }

  bringBack(standing: [spot: string, moment: number][]): void {
    this.given = new Map(standing)
    this.last = Math.max(this.last, ...this.given.values())
  }
}
