import { skuKey } from '@/components/rescue/sku-list/skus'
import type { RescueSku } from '@/http/groups/rescue'
import { multiply, sumBigNumber, sumColumn } from '@/utils/decimal'

/** The selected items: the same objects as in the list, so that checks and quantities are shared. */
export class Choice {
  /** In the order of selection. Items unchecked in the popup stay until `removeUnchecked`, to be checked again. */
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

  /** Replaces loaded items by the selected objects with the same key. */
  withChosenEntries(list: RescueSku[]): RescueSku[] {
    const chosen = new Map(this.entries.map((entry) => [skuKey(entry), entry]))
    return list.map((entry) => chosen.get(skuKey(entry)) ?? entry)
  }

  /** For the main list: an item that is unchecked there is removed at once. */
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

/** The initial quantity is 1. */
export const withInitialCount = (entry: RescueSku): RescueSku =>
  entry.single ? { ...entry, single: { ...entry.single, number: 1 } } : { ...entry, number: 1 }
