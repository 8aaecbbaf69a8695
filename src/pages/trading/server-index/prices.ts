import { multiply, roundDecimals } from '@/utils/decimal'

/** The price for all follows from that for one piece, and the other way round. */
export const calculateOtherPrice = (typed: 'unitPrice' | 'totalPrice', price: string, quantity: string | number): string | number =>
  price === '' ? '' : typed === 'unitPrice' ? Number(multiply(price, quantity)) : Number(price) / Number(quantity)

/** What was worked out is shown shortened, what is typed as it stands. */
export const formatPrice = (price: string | number): string => (typeof price === 'number' ? roundDecimals(price) : price)
