import type { StageEvaluation } from '@/http/groups/order'
import { openWith } from '@/shell/page-api'

export const isEvaluated = ({ evaluateType }: StageEvaluation): boolean => evaluateType?.key === 'EVALUATE'

/** What the buyer thinks of a settled stage, beginning with what he has said before; `sent` hears when he has said it. */
export const evaluateStage = (orderId: string, stageId: string, onSubmitted: () => void, before?: StageEvaluation) =>
  openWith<{ successSend: undefined }>('/pages/market/order/order-comment/index', {
    query: { orderId, stageId, before: before && isEvaluated(before) ? before : undefined },
    on: { successSend: onSubmitted },
  })
