import { definePageApi } from '@/shell/page-api'
import type { SubmittedWork } from '../submitted-work'

/** Refuses to settle a stage. The page receives the work that the buyer has seen. */
export const refuseSettlement = definePageApi<SubmittedWork, { successSend: void; changed: void }>(
  '/pages/market/order/refuse-settlement/index',
)
