/*
 * Maps an order status to a colour; one without an entry gets the fallback colour.
 */
import type { MarketOrderStatus } from '@/http/groups/order'

const colours: Partial<Record<MarketOrderStatus, string>> = {
  TO_BE_SETTLED: '#2c7d52',
  TO_BE_PAY: '#d9363e',
  UNDER_WAY: '#d9363e',
  ENDED: '#2f6fe0',
  CANCELLED: '#69727d',
}

export const colourOf = (status: MarketOrderStatus): string => colours[status] ?? '#a86400'
