import { definePageApi } from '@/shell/page-api'
import type { Good, Store, DeliveryMethod } from '../goods'
import type { Functions, OpenForm } from '../app'

/** What the shop's home page hands over. */
export interface Cart {
  functions: Functions
  form: OpenForm
  goods: Good[]
  way: DeliveryMethod
  store?: Store
  /** The shop's stores could be read. */
  hasStores: boolean
}

export const cartPage = definePageApi<Cart, { sent: void; refused: void; reserved: void; way: DeliveryMethod }>(
  '/pages/wenla-pwk/submit-order/index',
)

interface CartListeners {
  sent: () => void
  refused: () => void
  reserved: () => void
  /** How he wants to get the goods: whoever goes back to the shop doesn't choose it again. */
  way: (way: DeliveryMethod) => void
}
/** While an order is on its way its goods are in no cart; one that isn't stored gives them back. */
export const openCart = (cart: Cart, on: CartListeners) => cartPage.open(cart, on)
