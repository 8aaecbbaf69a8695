import type { ExpenseItem, ExpenseLine, RescueResponses, RescueSku } from '@/http/groups/rescue'
import { trackLatest } from '@/utils/track-latest'
import { multiply } from '@/utils/decimal'

type Expenses = RescueResponses['getExpensesBySkuList']

export interface PricingRequest {
  liftingWeight: number
  operationMileage: number
  otherFee: number
  skuList: ReturnType<typeof lineOf>[]
}

/** Invalid and negative numbers count as 0. */
const numberOf = (typed: string): number => Math.max(0, Number(typed) || 0)

/** The number in a field after editing: not negative, rounded, without unnecessary zeros. */
export const roundInput = (typed: string, decimals: number): string => typed && String(Number(numberOf(typed).toFixed(decimals)))

/** A selected product, service or package, as the server expects it. */
export function lineOf({ single, number: packages = 0, ...meal }: RescueSku) {
  const [skuId, skuName, sellQuantity, unitPrice = 0] = single
    ? [single.skuId, single.skuName, single.number ?? 0, single.amount]
    : [meal.mealItemId, meal.mealItemName, packages, meal.mealItemAmount]
  const image = single ? single.skuPic : (meal.skuPic ?? '')
  return { skuId, skuName, sellQuantity, unitPrice, subTotal: Number(multiply(sellQuantity, unitPrice)), image }
}

const expenseOf = (name = '', num: number, unitPrice = 0): ExpenseLine => ({
  name,
  num,
  unitPrice,
  totalPrice: Number(multiply(num, unitPrice)),
})

/** Rounds both amounts to ten decimals, to avoid binary rounding errors. */
export const discountOf = (total = 0, received = 0): number => (Math.round(total * 1e10) - Math.round(received * 1e10)) / 1e10

/** A bill that is being edited. The server calculates its amounts; only the response to the current input counts. */
export class Bill {
  form = { operationMileage: '', weightSuspendedObject: '', otherPrice: '', remark: '' }
  chosen: RescueSku[] = []
  totalPrice?: number
  paymentPrice?: number
  items: ExpenseItem[] = []
  /** The latest request has failed, so the amounts are outdated. */
  isOutdated = false
  isPricing = false
  /** The latest request, and whether it has succeeded. */
  private lastRequestJson = JSON.stringify(this.pricingRequest)
  private lastPricing = Promise.resolve(true)

  constructor(private requestPrices: (pricingRequest: PricingRequest) => Promise<Expenses>) {}

  get pricingRequest(): PricingRequest {
    const { operationMileage, weightSuspendedObject, otherPrice } = this.form
    return {
      liftingWeight: numberOf(weightSuspendedObject),
      operationMileage: numberOf(operationMileage),
      otherFee: numberOf(otherPrice),
      skuList: this.chosen.map(lineOf),
    }
  }

  /** Shows the items and their parts at once, so that the response doesn't move the page during a tap. */
  choose(chosen: RescueSku[]): void {
    this.chosen = chosen
    this.items = chosen.map((entry) => {
      const { skuName, sellQuantity, unitPrice } = lineOf(entry)
      return {
        skuExpensesDetail: expenseOf(skuName, sellQuantity, unitPrice),
        expensesDetail: entry.mealSkuInfos?.map((part) => expenseOf(part.skuName, sellQuantity, part.amount)),
      }
    })
    void this.price()
  }

  /** Resolves with `false` if the request fails; the amounts then stay. */
  price(): Promise<boolean> {
    const { pricingRequest } = this
    this.lastRequestJson = JSON.stringify(pricingRequest)
    return (this.lastPricing = this.load(pricingRequest))
  }

  private async load(pricingRequest: PricingRequest): Promise<boolean> {
    const isNewest = trackLatest(this)
    this.isPricing = true
    try {
      const { totalExpenses, skuExpensesDetails } = await this.requestPrices(pricingRequest)
      const total = Number(totalExpenses ?? 0)
      if (isNewest()) Object.assign(this, { items: skuExpensesDetails ?? [], totalPrice: total, paymentPrice: total, isOutdated: false })
      return true
    } catch {
      if (isNewest()) Object.assign(this, { lastRequestJson: '', isOutdated: true })
      return false
    } finally {
      if (isNewest()) this.isPricing = false
    }
  }

  /** Resolves when the amounts match the input, or with `false` if they can't be loaded. */
  async waitForPrices(): Promise<boolean> {
    const isRequested = () => this.lastRequestJson === JSON.stringify(this.pricingRequest)
    const pricing = isRequested() ? this.lastPricing : this.price()
    if (!(await pricing)) return false
    return (pricing === this.lastPricing && isRequested()) || this.waitForPrices()
  }

  /** After a refused bill: the prices may have changed. */
  invalidatePrices(): void {
    this.lastRequestJson = ''
  }

  get discountPrice(): number {
    return discountOf(this.totalPrice, this.paymentPrice)
  }

  /** The bill in the form that is submitted. */
  get record() {
    const { operationMileage, liftingWeight, otherFee } = this.pricingRequest
    return {
      skuExpensesDetails: this.items,
      discountPrice: this.discountPrice,
      otherPrice: otherFee,
      paymentPrice: this.paymentPrice ?? 0,
      totalPrice: this.totalPrice ?? 0,
      remark: this.form.remark,
      planInfoDto: { operationMileage, weightSuspendedObject: liftingWeight },
    }
  }
}
