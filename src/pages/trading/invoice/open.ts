import { openWith } from '@/shell/page-api'

/** The customer requests the invoice of an order. */
export const applyInvoice = (orderId: string, onSubmitted: () => void) =>
  openWith<{ successSend: undefined }>('/pages/trading/invoice/index', { query: { orderId }, on: { successSend: onSubmitted } })
