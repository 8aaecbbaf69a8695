import { openWith } from '@/shell/page-api'

/** Lets the buyer add a file to a stage. Calls `onSubmitted` when it is stored. */
export const uploadStageFile = (orderId: string, phaseId: string, onSubmitted: () => void) =>
  openWith<{ successSend: undefined }>('/pages/market/order/order-upload-file/index', {
    query: { orderId, phaseId },
    on: { successSend: onSubmitted },
  })
