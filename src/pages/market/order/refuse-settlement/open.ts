import { definePageApi } from '@/shell/page-api'
import type { SubmittedWork } from '../submitted-work'

/** The buyer says why he does not settle a stage, for the work that he has seen. */
export const refuseSettlement = definePageApi<SubmittedWork, { successSend: void; changed: void }>(
  '/pages/market/order/refuse-settlement/index',
)
