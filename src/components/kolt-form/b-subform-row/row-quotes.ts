/*
 * Passes the quotes of a row on to the record's quotes, unless the field has cards, which load
 * their own data. Starting or clearing one by hand is refused while the row's map is locating;
 * `resetQuotes` skips that check.
 */
import { toast } from '@/shell/notices'
import type { AnyElement, FillingQuote, FormQuotes } from '../form-types'
import { isChosenFrom, sourcesBesideCards } from '../quotes'
import type { SubformColumn } from '../types'
import type { RowForm } from './row-form'

/** Quotes that the user starts in a row; the record's form makes the requests. */
export class RowQuotes implements FormQuotes {
  readonly target: FormQuotes['target']
  readonly applyChosen: FormQuotes['applyChosen']

  constructor(
    private readonly row: RowForm,
    private readonly outer: FormQuotes,
  ) {
    // Bound, so that `this` inside them is still the record's quotes.
    this.target = outer.target.bind(outer)
    this.applyChosen = outer.applyChosen.bind(outer)
  }

  run(item: AnyElement): void {
    const cards = this.row.cards.get(item.un)
    if (cards) void cards.refreshData()
    else if (!this.isLocating()) this.outer.run(item)
  }
  clear(item: AnyElement): void {
    if (!this.isLocating()) this.outer.clear(item)
  }
  private isLocating(): boolean {
    const isLocating = this.row.isLocatingMap()
    // The refused action isn't queued: the user has to repeat it.
    if (isLocating) toast('地图还在定位，请稍候再试')
    return isLocating
  }
  /** The names are "subform-column"; others belong to the record's form. */
  resetQuotes(names: string[], quote?: FillingQuote): void {
    const columns = Object.values(this.row.listMap) as SubformColumn[]
    for (const item of columns.filter(({ un, parentWidgetId }) => names.includes(`${parentWidgetId}-${un}`))) {
      const cards = this.row.cards.get(item.un)
      // A field chosen from this very quote isn't cleared; only the distances in its cards are
      // renewed.
      if (isChosenFrom(item, quote)) {
        void cards?.renewDistances()
        continue
      }
      // Old card data and the other sources are cleared before the cards load again.
      cards?.clearQuoteData()
      this.outer.clear(item, sourcesBesideCards(item))
      void cards?.refreshData()
    }
  }
}
