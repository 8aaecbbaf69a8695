import { markRaw } from 'vue'
import { wishes } from '@/shell/wishes'
import { begin } from '@/utils/begin'
import type { Cause } from './giving'
import type { AnyElement, FormHost } from './host'

/** Searches for what typed texts may mean, one for each field. Where several texts are found, the user chooses. */
export class SimilarTexts {
  /** What there is to choose from, by the names of the fields. */
  found: Record<string, { texts: string[]; cause: Cause }> = {}
  /** The field whose texts are offered in a sheet. */
  offered = ''
  searches: Promise<unknown> = Promise.resolve()
  unanswered = markRaw(new Map<AnyElement, Cause>())

  /** `find` asks the server what the text of a field may mean; nothing when it gave no answer. */
  constructor(
    readonly form: FormHost,
    readonly find: (item: AnyElement) => Promise<string[] | undefined>,
  ) {}

  search(item: AnyElement): void {
    this.searches = Promise.all([this.searches, this.ask(item, this.form.giving.cause)])
  }

  /** Waits until all searches have ended. */
  ended(): Promise<unknown> {
    return wishes.during(this.searches)
  }

  /** Searches once more where there was no answer. */
  retry(): Promise<unknown> {
    const again = [...this.unanswered]
    this.unanswered.clear()
    return Promise.all(again.map(([item, cause]) => this.ask(item, cause)))
  }

  hasNoAnswer(un: string): boolean {
    return [...this.unanswered.keys()].some((item) => item.un === un)
  }

  /** What the text of a field means isn't known yet. */
  isOpen({ un }: AnyElement): boolean {
    return un in this.found || this.hasNoAnswer(un)
  }

  /** Whether nothing is left to choose; else the user is asked. */
  hasChosen(): boolean {
    const [un = ''] = Object.keys(this.found)
    this.offered = un
    return !un
  }

  /** Without a choice the text stays as it was typed. */
  choose(item: AnyElement, text: string = item.formElements.sv): void {
    const { cause } = this.found[item.un]!
    this.drop(item.un)
    this.take(item, text, cause)
  }

  take({ un }: AnyElement, text: string, cause: Cause): void {
    this.form.giving.goOnFrom(cause, () => this.form.updateVal(un, text, text, 'fuzzyQuote'))
  }

  /** Something else stands in the field. */
  drop(un: string): void {
    delete this.found[un]
    if (this.offered === un) this.offered = ''
  }

  async ask(item: AnyElement, cause: Cause): Promise<void> {
    const { giving } = this.form
    const asked = item.formElements.sv
    const isNewest = begin(this, item.un)
    this.unanswered.set(item, cause)
    const texts = await this.find(item)
    // Another record may stand there by now.
    if (!isNewest() || giving !== this.form.giving) return
    const isOutdated = item.formElements.sv !== asked
    if (texts || isOutdated) this.unanswered.delete(item)
    if (isOutdated) return
    if (!texts) return giving.goOnFrom(cause, () => this.form.quoteMissed(item))
    if (texts.length < 2) return this.take(item, texts[0] ?? asked, cause)
    this.found[item.un] = { texts, cause }
    if (!wishes.isPast()) this.offered = item.un
  }
}
