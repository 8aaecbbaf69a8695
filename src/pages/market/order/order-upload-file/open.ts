import { openWith } from '@/shell/page-api'

/** The buyer adds a file to a stage; `sent` hears when it is there. */
export const uploadStageFile = (orderId: string, phaseId: string, onSubmitted: () => void) =>
  openWith<{ successSend: undefined }>('/pages/market/order/order-upload-file/index', {
    query: { orderId, phaseId },
    on: { successSend: onSubmitted },
  })
