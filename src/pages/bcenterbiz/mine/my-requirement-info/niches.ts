import type { DemandNiche } from '@/http/groups/market'

/** The user can cancel a consultation that hasn't led to an order. */
export const canCancelConsultation = ({ nicheStatus, canCancel }: Pick<DemandNiche, 'nicheStatus' | 'canCancel'>): boolean =>
  canCancel && ['TO_BE_CONSULT', 'CONSULT'].includes(nicheStatus?.key)
