import { openWith } from '@/shell/page-api'

/** Lets the producer upload the invoice of a paid order. Calls `onSubmitted` when it is stored. */
export const uploadInvoice = (id: string, onSubmitted: () => void) =>
  openWith<{ successSend: undefined }>('/pages/waste-oil/others/receipt-add/index', { query: { id }, on: { successSend: onSubmitted } })
