import { accountIdOf, accountStorage, type Person } from '@/store/account-storage'

/** An order and the trade order that was made to pay it. */
export interface TradeOrder {
  orderId: string
  tradeId: string
  /** The unit that pays, if not the page's own. */
  systemid?: string
}

/** A payment that was begun on this phone, whatever has become of it. */
export interface BegunPayment {
  /** The platform is asked for its state by this. */
  actionId: string
  /** What it pays; each stage of an order is something else. */
  about: string
  /** What its cashier can be opened for again. */
  order?: TradeOrder
  /** It has no cashier here: somebody else pays by a code. */
  byCode?: boolean
  /** When its cashier, or its code, was last in front. */
  seenAt: number
  /** The platform has the money. */
  isPaid?: boolean
}

const key = 'begunPayments'
const life = 10 * 60_000
/** A full storage takes nothing. */
const unstored = new Map<string, BegunPayment[]>()

/** What somebody has begun to pay within the last ten minutes: a phone may end the app while he is in his wallet. */
export function begunPayments(person: Person) {
  const [owner, own] = [accountIdOf(person), accountStorage(person)]
  const all = (): BegunPayment[] => {
    const kept = unstored.get(owner) ?? own.get<BegunPayment[]>(key) ?? []
    return kept.filter(({ seenAt }) => Date.now() - seenAt < life)
  }
  return {
    all,
    /** Notes a payment, or what is new of it. */
    note(payment: Partial<BegunPayment> & Pick<BegunPayment, 'actionId'>): void {
      const known = all()
      const before = known.find(({ actionId }) => actionId === payment.actionId)
      const noted = { about: payment.actionId, ...before, ...payment, seenAt: Date.now() }
      const list = [...known.filter((it) => it !== before), noted]
      if (own.set(key, list)) unstored.delete(owner)
      else unstored.set(owner, list)
    },
  }
}

/**
 * "unsure": for two minutes after a cashier was left without a result, since "on its way" and "never paid" look alike.
 * "paid": the platform has the money, and the order may still have to hear of it.
 */
export type PaymentState = '' | 'unsure' | 'paid'

export function stateOf(begun: readonly BegunPayment[]): PaymentState {
  if (begun.some(({ isPaid }) => isPaid)) return 'paid'
  return begun.some((it) => !it.byCode && isRecent(it)) ? 'unsure' : ''
}

const isRecent = ({ seenAt }: BegunPayment) => Date.now() - seenAt < 120_000

/** Money may be on its way, or its order may still have to hear of it. */
export const hasRecentPayment = (person: Person): boolean => begunPayments(person).all().some(isRecent)
