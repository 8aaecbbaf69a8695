import type { RescueAction } from '@/components/rescue/roles'
import type { TaskStatus } from '@/http/groups/rescue'
import { toast } from '@/shell/notices'
import { openWith } from '@/shell/page-api'
import { pages } from '@/shell/pages'

/** Opens a task, with the status that a list shows of it; an action runs at once if that still holds. */
export const openTask = (id: string, listed?: { fun?: RescueAction; planStatus: TaskStatus }) =>
  openWith('/pages/rescue/index/index', { query: { id, ...listed } })

const findTaskPageIndex = () => pages.stack.findLastIndex(({ route }) => route === 'pages/rescue/index/index')
export const isTaskOpen = (): boolean => findTaskPageIndex() >= 0

/** Back to the task that is open below, if there is one. */
export function returnToTask(): void {
  const taskPageIndex = findTaskPageIndex()
  if (taskPageIndex < 0) toast('没有打开的任务，请从任务列表进入')
  else pages.back('code', pages.stack.length - 1 - taskPageIndex)
}
