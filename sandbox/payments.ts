import type { PaymentInfo } from '../src/http/groups/qfPay'
import { perWorld, type World } from './core'

/** Something to pay at the cashier. */
export interface Payment {
  /** The id of the payment action, whose state the app polls until it is paid. */
  id: string
  title: string
  amount: number
  state: 'Waiting' | 'Success' | 'Cancel'
  /** Updates the paid record. May run some time after the money was received. */
  onPaid?: () => void
  isBooked?: boolean
  /** True if the time to pay is over. */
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

/** Creates the payment of an order, or updates its title and amount while it is unpaid. */
export function createPayment(world: World, order: Omit<Payment, 'state' | 'isBooked'>, isPaid = false): Payment {
  const known = payments(world).get(order.id)
  if (known && known.state !== 'Waiting') return known
  // Keeps the same object, because a transfer in progress refers to it.
  const payment: Payment = Object.assign(known ?? {}, {
    ...order,
    state: isPaid ? ('Success' as const) : ('Waiting' as const),
    isBooked: isPaid,
  })
  payments(world).set(payment.id, payment)
  return payment
}

/** The money was received; only `pay` updates the paid record. */
export function markReceived(payment: Payment): void {
  if (payment.state === 'Waiting') payment.state = 'Success'
}

export function pay(payment: Payment): void {
  markReceived(payment)
  if (payment.state === 'Cancel' || payment.isBooked) return
  payment.isBooked = true
  payment.onPaid?.()
}

/** A transfer from a company account takes some seconds. */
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
