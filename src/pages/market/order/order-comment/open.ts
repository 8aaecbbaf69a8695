import type { StageEvaluation } from '@/http/groups/order'
import { openWith } from '@/shell/page-api'

export const isEvaluated = ({ evaluateType }: StageEvaluation): boolean => evaluateType?.key === 'EVALUATE'

/** Opens the evaluation of a settled stage, with the text and pictures of an earlier one. Calls `onSubmitted` after the submit. */
export const evaluateStage = (orderId: string, stageId: string, onSubmitted: () => void, before?: StageEvaluation) =>
  openWith<{ successSend: undefined }>('/pages/market/order/order-comment/index', {
    query: { orderId, stageId, before: before && isEvaluated(before) ? before : undefined },
    on: { successSend: onSubmitted },
  })
