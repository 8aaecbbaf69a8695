import type { FieldValue } from '@/components/kolt-form/types'

export interface Good {
  id: string
  name: string
  img: string
  price: number
  /** What a line of an order takes over. */
  cells: FieldValue[]
  /** So many are in the cart. */
  num: number
  /** So many may be reserved; none of a good without a limit. */
  max: number
  /** Sells best. */
  top1: boolean
}

export interface Store {
  id: unknown
  name: string
  address: string
}

export type OrderedGood = Pick<Good, 'id' | 'img' | 'name' | 'price' | 'num'>
export type DeliveryMethod = '邮寄' | '自提'

export const sumOf = (goods: OrderedGood[]): number => Math.round(goods.reduce((sum, { price, num }) => sum + price * num, 0) * 100) / 100

/** Small parcels cost 10 yuan. */
export const postageOf = (way: string, sum: number): number => (way === '邮寄' && sum < 100 ? 10 : 0)

/** What is in the cart stays there when the goods are read again. */
export const withCounts = (goods: Good[], before: Good[]): Good[] =>
  goods.map((good) => ({ ...good, num: Math.min(good.max, before.find(({ id }) => id === good.id)?.num ?? 0) }))
