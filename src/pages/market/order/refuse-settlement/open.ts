import { openWith } from '@/shell/opening'

/** The buyer says why he does not settle a stage; `sent` hears when he has. */
export const refuseSettlement = (orderId: string, stageId: string, sent: () => void) =>
  openWith<{ successSend: undefined }>('/pages/market/order/refuse-settlement/index', {
    query: { orderId, stageId },
    on: { successSend: sent },
  })
