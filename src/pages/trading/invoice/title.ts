import type { InvoiceTitle } from '@/http/groups/trading'

const fields = ['receiptTitle', 'taxpayerId', 'accountsBank', 'bankCardNo', 'enterpriseAddress', 'enterprisePhone'] as const

/** What the enterprise keeps for its invoices. The order that a stored title came from, its amount, and what the server adds, are none of ours. */
export const toInvoiceTitle = (stored: Partial<InvoiceTitle> | null): Required<InvoiceTitle> =>
  Object.assign(
    { titleType: stored?.titleType ?? 'ENTERPRISE', receiptAmount: '' },
    ...fields.map((field) => ({ [field]: stored?.[field] ?? '' })),
  )
