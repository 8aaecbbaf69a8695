/*
 * Formats the totals of the order list: figures with value and unit, and status tabs with their
 * counts. The viewer's side changes the wording and leaves the numbers as they are. The formatters
 * share one shape, so that a figure can take whichever fits its total.
 */
import type { WasteOilOrderIncome } from '@/http/groups/wasteOil'
import { roundDecimals } from '@/utils/decimal'

interface Figure {
  label: string
  value: string
  unit: string
  /** The unpaid part, with its unit; empty if unknown. */
  unpaid: string
}

/** Uses the larger unit above `limit`. */
const toSuitableUnit = (value: number, limit: number, [small, large]: [string, string]) =>
  value > limit ? { value: (value / limit).toFixed(2), unit: large } : { value: roundDecimals(value, 2), unit: small }
/**
 * The limit itself keeps the small unit: 10000 stays in 元, while 25000 becomes 2.50 万元.
 */
const money = (yuan: number) => toSuitableUnit(yuan, 10_000, ['元', '万元'])
const weight = (kilos: number) => toSuitableUnit(kilos, 1000, ['千克', '吨'])
const count = (value: number) => ({ value: String(value), unit: '次' })

/** Without `income`, the figures haven't loaded yet. */
export function figuresOf(income: Partial<WasteOilOrderIncome> | undefined, isProducer: boolean): Figure[] {
  // Before loading, the value is "-"; afterwards a missing total counts as 0. An unpaid count of 0
  // still shows "0次", and just undefined leaves that text empty.
  const figure = (label: string, format: typeof money, total?: number, unpaid?: number): Figure => {
    const unpaidFigure = unpaid === undefined ? undefined : format(unpaid)
    return {
      label,
      ...(income ? format(total ?? 0) : { value: '-', unit: '' }),
      unpaid: unpaidFigure ? `${unpaidFigure.value}${unpaidFigure.unit}` : '',
    }
  }
  return [
    figure(isProducer ? '累计收益' : '累计支出', money, income?.income, income?.unPaidIncome),
    figure('累计回收', weight, income?.recycle, income?.unPaidRecycle),
    figure('累计转运次数', count, income?.transfersNum, income?.unPaidTransfersNum),
  ]
}

/**
 * The same status asks different things of the two sides: PAID means done paying for the recycler,
 * but an invoice to issue for the others. The empty key stands for the tab without a status.
 */
const names = {
  recycler: { '': '全部', UN_PAID: '待支付', PAID: '已支付', FINISHED: '已完成' },
  others: { '': '全部', UN_PAID: '待收款', PAID: '待开票', FINISHED: '已完成' },
}
export interface OrderTab {
  /** Status of its orders. */
  key: string
  name: string
}

export function tabsOf(isRecycler: boolean, income: Partial<WasteOilOrderIncome>): OrderTab[] {
  // Has no entry for the empty key, so 全部 stays bare, while 3 unpaid orders give 待支付(3). A count
  // of 0 is shown as well.
  const counts: Record<string, number | undefined> = { UN_PAID: income.unPaidNum, PAID: income.paidNum, FINISHED: income.finishedNum }
  return Object.entries(names[isRecycler ? 'recycler' : 'others']).map(([key, name]) => ({
    key,
    name: counts[key] === undefined ? name : `${name}(${counts[key]})`,
  }))
}
