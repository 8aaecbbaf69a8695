import type { RescueTask } from '@/http/groups/rescue'
import type { RescueButton, RescueRole } from './roles'

/** A worker's next steps. A payment is collected only once the whole event is over and the customer still has to pay. */
export function buttonsOf(task: Partial<RescueTask>, role: Partial<RescueRole>, place: 'list' | 'detail'): RescueButton[] {
  const status = task.planStatus?.key
  if (!status) return []
  const isOwed = task.dispatchInfoVo?.planStatus?.key === 'FINISH' && task.rescueOrderVO?.rescueTradeVO?.payStatus?.key === 'TO_BE_PAID'
  if (status === 'FINISH' && !isOwed) return []
  return (role.btns?.[status] ?? []).filter(({ onlyList, onlyDetail }) => !(place === 'list' ? onlyDetail : onlyList))
}
