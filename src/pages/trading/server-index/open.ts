import { openWith } from '@/shell/page-api'

/** A factory quotes a price for a demand; `onChange` is called when it is stored, or refused because the demand no longer exists. */
export const quoteDemand = (orderId: string, quantity: number | undefined, onChange: () => void) =>
  openWith<{ quotedSuccess: void; refused: void }>('/pages/trading/server-index/quotation', {
    query: { orderId, quantity },
    on: { quotedSuccess: onChange, refused: onChange },
  })
