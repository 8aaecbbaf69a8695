import type { InvoiceTitle } from '@/http/groups/trading'

const fields = ['receiptTitle', 'taxpayerId', 'accountsBank', 'bankCardNo', 'enterpriseAddress', 'enterprisePhone'] as const

/** The enterprise's invoice title, without the order, amount and other fields of the invoice in which it was stored. */
export const toInvoiceTitle = (stored: Partial<InvoiceTitle> | null): Required<InvoiceTitle> =>
  Object.assign(
    { titleType: stored?.titleType ?? 'ENTERPRISE', receiptAmount: '' },
    ...fields.map((field) => ({ [field]: stored?.[field] ?? '' })),
  )
