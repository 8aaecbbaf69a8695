import { definePageApi } from '@/shell/page-api'
import type { Good, Store, DeliveryMethod } from '../goods'
import type { Functions, OpenForm } from '../app'

/** The data that the shop page passes on. */
export interface Cart {
  functions: Functions
  form: OpenForm
  goods: Good[]
  way: DeliveryMethod
  store?: Store
  /** The stores have loaded. */
  hasStores: boolean
}

export const cartPage = definePageApi<Cart, { sent: void; refused: void; reserved: void; way: DeliveryMethod }>(
  '/pages/wenla-pwk/submit-order/index',
)

interface CartListeners {
  sent: () => void
  refused: () => void
  reserved: () => void
  /** The shop page keeps the method for the next attempt. */
  way: (way: DeliveryMethod) => void
}
/** During the submit, the products are removed from the cart. If it fails, they are put back. */
export const openCart = (cart: Cart, on: CartListeners) => cartPage.open(cart, on)
