import { accountIdOf, accountStorage, type Person } from '@/store/account-storage'

/** An order and the trade order for its payment. */
export interface TradeOrder {
  orderId: string
  tradeId: string
  /** The enterprise that pays, if not the page's. */
  systemid?: string
}

/** A payment that was started on this phone, whatever its result. */
export interface BegunPayment {
  /** Identifies the payment when its status is requested. */
  actionId: string
  /** What it pays for; each stage of an order has its own text. */
  about: string
  /** For opening its cashier again. */
  order?: TradeOrder
  /** Another person pays by a code; there is no cashier here. */
  byCode?: boolean
  /** When its cashier or code was last visible. */
  seenAt: number
  /** The platform has received the money. */
  isPaid?: boolean
}

const key = 'begunPayments'
const maxAge = 10 * 60_000
/** By account, if the storage is full. */
const unstored = new Map<string, BegunPayment[]>()

/** The payments that a user has started in the last ten minutes. Stored, as the phone may end the app while a wallet app is open. */
export function begunPayments(person: Person) {
  const [owner, own] = [accountIdOf(person), accountStorage(person)]
  const all = (): BegunPayment[] => {
    const stored = unstored.get(owner) ?? own.get<BegunPayment[]>(key) ?? []
    return stored.filter(({ seenAt }) => Date.now() - seenAt < maxAge)
  }
  return {
    all,
    /** Adds a payment, or updates it. */
    save(payment: Partial<BegunPayment> & Pick<BegunPayment, 'actionId'>): void {
      const known = all()
      const previous = known.find(({ actionId }) => actionId === payment.actionId)
      const updated = { about: payment.actionId, ...previous, ...payment, seenAt: Date.now() }
      const list = [...known.filter((it) => it !== previous), updated]
      if (own.set(key, list)) unstored.delete(owner)
      else unstored.set(owner, list)
    },
  }
}

/**
 * "unsure": for two minutes after a cashier was left without a result, as a pending payment looks like one that was never made. "paid": the
 * platform has the money, but the order may not show it yet.
 */
export type PaymentState = '' | 'unsure' | 'paid'

export function stateOf(begun: readonly BegunPayment[]): PaymentState {
  if (begun.some(({ isPaid }) => isPaid)) return 'paid'
  return begun.some((it) => !it.byCode && isRecent(it)) ? 'unsure' : ''
}

const isRecent = ({ seenAt }: BegunPayment) => Date.now() - seenAt < 120_000

/** Whether a payment of the last two minutes may still change its order. */
export const hasRecentPayment = (person: Person): boolean => begunPayments(person).all().some(isRecent)
