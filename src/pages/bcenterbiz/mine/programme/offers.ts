import type { CooperationRecord } from '@/http/groups/market'

type Offer = Pick<CooperationRecord, 'status' | 'gmtCreate'>

const waiting = ['BUYER_TO_BE_ALLOCATED', 'BUYER_TO_BE_SIGN']
const established = ['TO_BE_PAY', 'UNDER_WAY', 'TO_BE_SETTLED', 'ENDED']

/** The buyer has to say whether he accepts it. */
export const isWaiting = ({ status }: Pick<Offer, 'status'>): boolean => waiting.includes(status?.key)
/** There is an order. */
export const isOrder = ({ status }: Pick<Offer, 'status'>): boolean => established.includes(status?.key)

/** Those that wait for the buyer come first, the newest on top. */
export function sortOffers<T extends Offer>(offers: readonly T[]): T[] {
  const open = offers.filter(isWaiting).sort((a, b) => b.gmtCreate.localeCompare(a.gmtCreate))
  return [...open, ...offers.filter((offer) => !isWaiting(offer))]
}
