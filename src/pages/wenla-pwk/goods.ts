import type { FieldValue } from '@/components/kolt-form/types'

export interface Good {
  id: string
  name: string
  img: string
  price: number
  /** The field values that are copied into the order. */
  cells: FieldValue[]
  /** Quantity in the cart. */
  num: number
  /** Maximum quantity; 0 if the product can't be reserved. */
  max: number
  /** The best-selling product. */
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

/** 10 yuan for parcels below 100 yuan. */
export const postageOf = (way: string, sum: number): number => (way === '邮寄' && sum < 100 ? 10 : 0)

/** Keeps the quantities in the cart when the products are reloaded. */
export const withCounts = (goods: Good[], before: Good[]): Good[] =>
  goods.map((good) => ({ ...good, num: Math.min(good.max, before.find(({ id }) => id === good.id)?.num ?? 0) }))
