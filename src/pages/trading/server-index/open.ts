import { openWith } from '@/shell/page-api'

/** A factory names its price for a demand; `changed` hears when it is stored, or refused, since the demand has gone. */
export const quoteDemand = (orderId: string, quantity: number | undefined, onChange: () => void) =>
  openWith<{ quotedSuccess: void; refused: void }>('/pages/trading/server-index/quotation', {
    query: { orderId, quantity },
    on: { quotedSuccess: onChange, refused: onChange },
  })
