import { openWith } from '@/shell/opening'
import type { Good, Store } from '../goods'
import type { Functions, OpenForm } from '../app'

/** What the shop's home page hands over. */
export interface Cart {
  functions: Functions
  form: OpenForm
  goods: Good[]
  store?: Store
}

/** `reserved`: the goods are ordered, and the cart is empty. */
export const openCart = (cart: Cart, reserved: () => void) =>
  openWith('/pages/wenla-pwk/submit-order/index', { record: cart, on: { reserved } })
