import { openWith } from '@/shell/opening'

/** What the buyer thinks of a settled stage; `sent` hears when he has said it. */
export const evaluateStage = (orderId: string, stageId: string, sent: () => void) =>
  openWith<{ successSend: undefined }>('/pages/market/order/order-comment/index', {
    query: { orderId, stageId },
    on: { successSend: sent },
  })
