import { openWith } from '@/shell/page-api'

/** The customer asks for the invoice of an order; `sent` hears when he has. */
export const applyInvoice = (orderId: string, onSubmitted: () => void) =>
  openWith<{ successSend: undefined }>('/pages/trading/invoice/index', { query: { orderId }, on: { successSend: onSubmitted } })
