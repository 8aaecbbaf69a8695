import { openWith } from '@/shell/page-api'

/** The producer uploads the invoice of a paid order; `sent` hears when the server has it. */
export const uploadInvoice = (id: string, onSubmitted: () => void) =>
  openWith<{ successSend: undefined }>('/pages/waste-oil/others/receipt-add/index', { query: { id }, on: { successSend: onSubmitted } })
