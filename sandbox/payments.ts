import type { PaymentInfo } from '../src/http/groups/qfPay'
import { perWorld, type World } from './core'

/** Something to pay at the cashier. */
export interface Payment {
  /** The id of the payment action: what the app asks about until it is paid. */
  id: string
  title: string
  amount: number
  state: 'Waiting' | 'Success' | 'Cancel'
  /** What follows in the records of the sandbox once they hear of the money, which may be later. */
  onPaid?: () => void
  isBooked?: boolean
  /** Nobody can pay it any more. */
  isExpired?: () => boolean
}

export const payments = perWorld(
  () => new Map<string, Payment>([['sample', { id: 'sample', title: '设备巡检服务 年费', amount: 1280, state: 'Waiting' }]]),
)

export function paymentOf(world: World, id: string | undefined): Payment | undefined {
  const payment = payments(world).get(id ?? '')
  if (payment?.state === 'Waiting' && payment.isExpired?.()) payment.state = 'Cancel'
  return payment
}

/** Puts an order before the cashier; until it is paid, asking again brings its title and amount up to date. */
export function createPayment(world: World, order: Omit<Payment, 'state' | 'isBooked'>, isPaid = false): Payment {
  const known = payments(world).get(order.id)
  if (known && known.state !== 'Waiting') return known
  // It stays the same one: its money may be on its way.
  const payment: Payment = Object.assign(known ?? {}, {
    ...order,
    state: isPaid ? ('Success' as const) : ('Waiting' as const),
    isBooked: isPaid,
  })
  payments(world).set(payment.id, payment)
  return payment
}

/** The money is there; what it pays hears of it by `pay`. */
export function markReceived(payment: Payment): void {
  if (payment.state === 'Waiting') payment.state = 'Success'
}

export function pay(payment: Payment): void {
  markReceived(payment)
  if (payment.state === 'Cancel' || payment.isBooked) return
  payment.isBooked = true
  payment.onPaid?.()
}

/** From a company's account the money takes its time. */
export function payByTransfer(payment: Payment): void {
  setTimeout(() => markReceived(payment), 8000)
  setTimeout(() => pay(payment), 12_000)
}

const signOf = (id: string) => Buffer.from(`signed:${id}`).toString('base64')
export const isSigned = ({ id }: Payment, sign: string | undefined): boolean => sign === signOf(id)

export const asPaymentInfo = ({ id, state }: Payment): PaymentInfo => ({
  payable: state === 'Waiting',
  tradeStatus: ({ Waiting: '', Success: 'SUCCEED', Cancel: 'CANCEL' } as const)[state],
  infoId: `info-${id}`,
  orderNo: `QF${id.toUpperCase()}`,
  actionId: id,
  appKey: 'sandbox',
  sign: signOf(id),
})
