import { detailsOf } from '@/components/market/goods-list/goods'
import type { CooperationRecord, PayStage } from '@/http/groups/market'

type Offer = Pick<CooperationRecord, 'status' | 'gmtCreate'>

const waitingStates = ['BUYER_TO_BE_ALLOCATED', 'BUYER_TO_BE_SIGN']
const orderStates = ['TO_BE_PAY', 'UNDER_WAY', 'TO_BE_SETTLED', 'ENDED']

/** The buyer can accept it. */
export const isWaiting = ({ status }: Pick<Offer, 'status'>): boolean => waitingStates.includes(status?.key)
/** It has become an order. */
export const isOrder = ({ status }: Pick<Offer, 'status'>): boolean => orderStates.includes(status?.key)

/** What the buyer sees before accepting it. Other fields may differ in every response. */
export const termsOf = (offer: CooperationRecord | undefined): unknown =>
  offer && [
    offer.id,
    [offer.status?.key, offer.tempType?.key, offer.amount],
    [offer.partyAName, offer.buyerEnterpriseUSCC, offer.partyBName],
    [offer.fileName, offer.fileAddress, offer.attachmentIds],
    offer.goodsList?.map(detailsOf),
  ]
export const stagesOf = (stages: PayStage[] | undefined): unknown =>
  (stages ?? []).map(({ chinaNum, nodeName, rate, amount }) => [chinaNum, nodeName, rate, amount])

/** Offers that wait for the buyer first, the newest on top. */
export function sortOffers<T extends Offer>(offers: readonly T[]): T[] {
  const open = offers.filter(isWaiting).sort((a, b) => String(b.gmtCreate ?? '').localeCompare(String(a.gmtCreate ?? '')))
  return [...open, ...offers.filter((offer) => !isWaiting(offer))]
}
