import type { RescueAction } from '@/components/rescue/roles'
import type { TaskStatus } from '@/http/groups/rescue'
import { openWith } from '@/shell/opening'

/** Opens a task; an action runs at once if the task still has the status that its button was drawn for. */
export const openTask = (id: string, action?: { fun: RescueAction; planStatus: TaskStatus }) =>
  openWith('/pages/rescue/index/index', { query: { id, ...action } })
