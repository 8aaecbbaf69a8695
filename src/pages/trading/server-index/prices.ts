import { multiply } from '@/utils/decimal'

/** The price for all follows from that for one piece, and the other way round. */
export const otherPrice = (typed: 'unitPrice' | 'totalPrice', price: string, quantity: string | number): string | number =>
  price === '' ? '' : typed === 'unitPrice' ? Number(multiply(price, quantity)) : Number(price) / Number(quantity)
