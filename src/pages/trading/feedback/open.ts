import type { OrderTechnology } from '@/http/groups/trading'
import { definePageApi } from '@/shell/page-api'

/** The factory reports processed quantities. */
export const processingFeedback = definePageApi<{ orderId: string; technologyList: OrderTechnology[] }, { successSend: undefined }>(
  '/pages/trading/feedback/index',
)
