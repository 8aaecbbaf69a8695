import type { ExpenseItem, ExpenseLine, RescueAnswers, RescueSku } from '@/http/groups/rescue'
import { trackLatest } from '@/utils/track-latest'
import { multiply } from '@/utils/decimal'

type Expenses = RescueAnswers['getExpensesBySkuList']

/** What the server is asked to price. */
export interface PricingRequest {
  liftingWeight: number
  operationMileage: number
  otherFee: number
  skuList: ReturnType<typeof lineOf>[]
}

/** What stands in a field of numbers counts from 0. */
const numberOf = (typed: string): number => Math.max(0, Number(typed) || 0)

/** A field of numbers as it is left: nothing below 0, no needless zeros, and money in whole cents. */
export const roundInput = (typed: string, decimals: number): string => typed && String(Number(numberOf(typed).toFixed(decimals)))

/** A chosen good, service or package as the server prices it. */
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

/** To a ten-billionth, where the difference of two sums of money would show what binary numbers make of them. */
export const discountOf = (total = 0, received = 0): number => (Math.round(total * 1e10) - Math.round(received * 1e10)) / 1e10

/** A bill in the making. The server works out its amounts, and only its word on what stands there now counts. */
export class Bill {
  form = { operationMileage: '', weightSuspendedObject: '', otherPrice: '', remark: '' }
  chosen: RescueSku[] = []
  totalPrice?: number
  paymentPrice?: number
  items: ExpenseItem[] = []
  /** The amounts belong to what stood there before. */
  isOutdated = false
  isPricing = false
  /** What was asked last, and whether it was answered. */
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

  /** What was chosen shows at once with all that belongs to it, so that the answer moves nothing away under a finger. */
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

  /** `false` when no answer came; then the amounts stay. */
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

  /** Ends when the amounts belong to all that stands there, or can't be had. */
  async waitForPrices(): Promise<boolean> {
    const isRequested = () => this.lastRequestJson === JSON.stringify(this.pricingRequest)
    const pricing = isRequested() ? this.lastPricing : this.price()
    if (!(await pricing)) return false
    return (pricing === this.lastPricing && isRequested()) || this.waitForPrices()
  }

  /** The bill was refused: its prices may have changed since. */
  invalidatePrices(): void {
    this.lastRequestJson = ''
  }

  get discountPrice(): number {
    return discountOf(this.totalPrice, this.paymentPrice)
  }

  /** As it is sent. */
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
