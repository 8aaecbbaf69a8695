import { doorTo } from '@/shell/opening'
import type { Good, Store } from '../goods'
import type { Functions, OpenForm } from '../app'

/** What the shop's home page hands over. */
export interface Cart {
  functions: Functions
  form: OpenForm
  goods: Good[]
  store?: Store
  /** The shop's stores could be read. */
  hasStores: boolean
}

export const cartPage = doorTo<Cart, { sent: void; refused: void; reserved: void }>('/pages/wenla-pwk/submit-order/index')

/** While an order is on its way its goods are in no cart; one that isn't stored gives them back. */
export const openCart = (cart: Cart, on: { sent: () => void; refused: () => void; reserved: () => void }) => cartPage.open(cart, on)
