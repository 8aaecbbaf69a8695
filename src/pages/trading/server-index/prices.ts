import { multiply, roundDecimals } from '@/utils/decimal'

/** Calculates the total price from the unit price, or the reverse. */
export const calculateOtherPrice = (typed: 'unitPrice' | 'totalPrice', price: string, quantity: string | number): string | number =>
  price === '' ? '' : typed === 'unitPrice' ? Number(multiply(price, quantity)) : Number(price) / Number(quantity)

/** Rounds calculated prices (numbers); typed ones (strings) stay unchanged. */
export const formatPrice = (price: string | number): string => (typeof price === 'number' ? roundDecimals(price) : price)
