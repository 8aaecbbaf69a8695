import type { OrderTechnology } from '@/http/groups/trading'
import { doorTo } from '@/shell/opening'

/** The factory reports how much it has processed. */
export const processingFeedback = doorTo<{ orderId: string; technologyList: OrderTechnology[] }, { successSend: undefined }>(
  '/pages/trading/feedback/index',
)
