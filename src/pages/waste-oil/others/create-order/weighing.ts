import dayjs from 'dayjs'
import type { Rule, Rules } from '@/corvex-ui/components/d-form/rules'
import type { WasteOilOrder } from '@/http/groups/wasteOil'
import { toChinaTime } from '@/shell/clock'
import { multiply } from '@/utils/decimal'

export interface OrderForm {
  deviceId: string
  /** In yuan per tonne. */
  unitPrice: string
  /** File id of the seller's signature. */
  signature: string
  /** The total for which the seller has signed. */
  signedTotal: number
  /** Collected weight by the scale, in kilograms with two decimals. */
  weight: string
  /** Collected weight entered by the user. */
  recordWeight: string
  /** Uses `recordWeight` instead of `weight`. */
  manualCheck: boolean
  mark: string
  /** Remaining weight by the scale. */
  obtainedWeight: number | ''
  openCoverTime: string
  openCoverWeight: number | ''
}

export const newOrder = (): OrderForm => ({
  deviceId: '',
  unitPrice: '',
  signature: '',
  signedTotal: 0,
  weight: '',
  recordWeight: '',
  manualCheck: false,
  mark: '',
  obtainedWeight: '',
  openCoverTime: '',
  openCoverWeight: '',
})

/** The server sends times as numbers or as texts. */
const toDayjs = (time: string | number) => dayjs(/^\d+$/.test(String(time)) ? toChinaTime(Number(time)) : time)
export const formatTime = (time: string | number): string => toDayjs(time).format('YYYY-MM-DD HH:mm:ss')

/** The weight collected since the cover was opened. Undefined until the scale has measured the difference. */
export function toCollectedWeight(
  open: { weight: number; gmtCreate: string | number },
  reading: { weight: number; dataTime: string | number },
): Pick<OrderForm, 'weight' | 'obtainedWeight'> | undefined {
  const remaining = Math.abs(reading.weight)
  const weight = (open.weight - remaining).toFixed(2)
  if (!toDayjs(open.gmtCreate).isBefore(toDayjs(reading.dataTime)) || !(Number(weight) > 0)) return undefined
  return { weight, obtainedWeight: remaining }
}

/** Rounds a typed number to two decimals. */
export const roundInput = (typed: string): string =>
  typed && Number.isFinite(Number(typed)) ? String(Number(Number(typed).toFixed(2))) : typed

const pricedWeight = ({ manualCheck, recordWeight, weight }: OrderForm): string => (manualCheck ? recordWeight : weight)

/** Price per tonne times kilograms, rounded down to the fen. 0 for an invalid input. */
export function totalOf(form: OrderForm): number {
  const exact = multiply(multiply(form.unitPrice, pricedWeight(form)), '0.001')
  return Math.max(0, Number(exact.replace(/(\.\d\d)\d+$/, '$1')))
}

/** Empty if the total has changed since the seller signed. */
export const signatureOf = (form: OrderForm): string => (form.signedTotal === totalOf(form) ? form.signature : '')

const grams = (weight: string) => Math.round(Number(weight) * 100) * 10
const isFilled = (value: string) => value !== ''
const price = (value: string) => Number(value)

export function rulesOf(form: OrderForm, hasNoScale: boolean): Rules {
  const isWithinTolerance = (typed: string) => {
    const [own, scale] = [grams(typed), grams(form.weight)]
    return own * 10 >= scale * 9 && own * 10 <= scale * 11
  }
  const recordWeight: Rule[] = [
    { required: true, message: '请输入手动校准重量' },
    { validator: (_, typed) => Number(typed) > 0, message: '重量不能为零' },
    { validator: (_, typed) => hasNoScale || isWithinTolerance(typed), message: '数值不可超过[获取重量]10%的误差值' },
  ]
  return {
    ...(!hasNoScale && { weight: { required: true, message: '请获取回收重量' } }),
    ...(form.manualCheck && { recordWeight }),
    unitPrice: [
      { validator: (_, typed) => isFilled(typed) && Number.isFinite(price(typed)), message: '请输入回收单价' },
      { validator: (_, typed) => price(typed) > 0 && price(typed) < 999999999, message: '单价范围为0.00~999999999.00' },
    ],
  }
}

export function toRequestBody(form: OrderForm, hasNoScale: boolean): object {
  const { deviceId, mark, manualCheck, openCoverTime, openCoverWeight, obtainedWeight } = form
  return {
    deviceId,
    signature: signatureOf(form),
    mark,
    weight: hasNoScale ? 0 : Number(form.weight),
    unitPrice: Number(form.unitPrice),
    recordWeight: manualCheck ? Number(form.recordWeight) : null,
    ...(!hasNoScale && { obtainedWeight, openCoverTime, openCoverWeight }),
  }
}

/** Whether an order was created from this form. */
export const isCreatedFrom = (order: WasteOilOrder, form: OrderForm): boolean =>
  Number(order.recordWeight || order.weight) === Number(pricedWeight(form)) &&
  Math.abs(order.totalPrice - totalOf(form)) < 0.011 &&
  (order.signature || '') === signatureOf(form) &&
  (order.mark || '') === form.mark &&
  (form.openCoverWeight === '' || Number(order.openCoverWeight) === Number(form.openCoverWeight))
