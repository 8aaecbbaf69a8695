import type { DemandNiche } from '@/http/groups/market'

/** The user may take back a question that has not led to an order. */
export const canCancelConsultation = ({ nicheStatus, canCancel }: Pick<DemandNiche, 'nicheStatus' | 'canCancel'>): boolean =>
  canCancel && ['TO_BE_CONSULT', 'CONSULT'].includes(nicheStatus?.key)
