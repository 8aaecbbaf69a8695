import { openWith } from '@/shell/opening'

/** A factory names its price for a demand; `quotedSuccess` hears when it is stored. */
export const quoteDemand = (orderId: string, quantity: number | undefined, quotedSuccess: () => void) =>
  openWith<{ quotedSuccess: undefined }>('/pages/trading/server-index/quotation', { query: { orderId, quantity }, on: { quotedSuccess } })
