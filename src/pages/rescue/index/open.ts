import type { RescueAction } from '@/components/rescue/roles'
import type { TaskStatus } from '@/http/groups/rescue'
import { toast } from '@/shell/notices'
import { openWith } from '@/shell/page-api'
import { pages } from '@/shell/pages'

/** `listed`: the status in the list, and an action that runs at once if the status is still the same. */
export const openTask = (id: string, listed?: { fun?: RescueAction; planStatus: TaskStatus }) =>
  openWith('/pages/rescue/index/index', { query: { id, ...listed } })

const findTaskPageIndex = () => pages.stack.findLastIndex(({ route }) => route === 'pages/rescue/index/index')
export const isTaskOpen = (): boolean => findTaskPageIndex() >= 0

/** Goes back to the open task page, if there is one. */
export function returnToTask(): void {
  const taskPageIndex = findTaskPageIndex()
  if (taskPageIndex < 0) toast('没有打开的任务，请从任务列表进入')
  else pages.back('code', pages.stack.length - 1 - taskPageIndex)
}
