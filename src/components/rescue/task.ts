import type { RescueTask } from '@/http/groups/rescue'
import type { RescueButton, RescueRole } from './roles'

/** A worker's next steps. A payment is collected only once the whole event is over and the customer still has to pay. */
export function buttonsOf(task: Partial<RescueTask>, role: Partial<RescueRole>, view: 'list' | 'detail'): RescueButton[] {
  const status = task.planStatus?.key
  if (!status) return []
  const isUnpaid = task.dispatchInfoVo?.planStatus?.key === 'FINISH' && task.rescueOrderVO?.rescueTradeVO?.payStatus?.key === 'TO_BE_PAID'
  if (status === 'FINISH' && !isUnpaid) return []
  return (role.btns?.[status] ?? []).filter(({ onlyList, onlyDetail }) => !(view === 'list' ? onlyDetail : onlyList))
}
