import { doorTo } from '@/shell/opening'
import type { HandedIn } from '../handed-in'

/** The buyer says why he does not settle a stage, for the work that he has seen. */
export const refuseSettlement = doorTo<HandedIn, { successSend: void; changed: void }>('/pages/market/order/refuse-settlement/index')
