import { skuKey } from '@/components/rescue/sku-list/skus'
import type { RescueSku } from '@/http/groups/rescue'
import { multiply, sumBigNumber, sumColumn } from '@/utils/decimal'

/** What is chosen. It holds the records of the list themselves, so that an entry has one tick and one count wherever it shows. */
export class Choice {
  /** In the order of choosing. What was unticked here stays until `removeUnchecked`, so that it can be ticked again. */
  entries: RescueSku[] = []

  get checkedEntries(): RescueSku[] {
    return this.entries.filter(({ checked }) => checked)
  }

  get price(): number {
    const prices = this.checkedEntries.map(({ number, mealItemAmount, single }) =>
      single ? multiply(single.number, single.amount) : multiply(number, mealItemAmount),
    )
    return Number(sumBigNumber(sumColumn(prices), 0, 2))
  }

  /** A list that came from the server, with the chosen entries in place of their like. */
  withChosenEntries(list: RescueSku[]): RescueSku[] {
    const chosen = new Map(this.entries.map((entry) => [skuKey(entry), entry]))
    return list.map((entry) => chosen.get(skuKey(entry)) ?? entry)
  }

  /** In the list of all: what is unticked there is no longer kept. */
  setChecked(entry: RescueSku, checked: boolean): void {
    entry.checked = checked
    const isKept = this.entries.includes(entry)
    if (checked && !isKept) this.entries.push(entry)
    if (!checked) this.entries = this.entries.filter((other) => other !== entry)
  }

  removeUnchecked(): void {
    this.entries = this.checkedEntries
  }
}

/** Every entry begins with one. */
export const withInitialCount = (entry: RescueSku): RescueSku =>
  entry.single ? { ...entry, single: { ...entry.single, number: 1 } } : { ...entry, number: 1 }
