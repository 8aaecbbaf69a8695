import { orgTask } from '@/components/org-list/tasks'
import { toast } from '@/shell/notices'
import { pages } from '@/shell/pages'

const tasks = {
  我的组织: orgTask.switch,
  切换组织: orgTask.switch,
  选择组织: orgTask.share,
  关联组织: orgTask.relate,
  加入组织: orgTask.join,
}

/** The user's organisations, or those that he can get into: the title says what for. */
export const openUnits = (pageTitle: keyof typeof tasks, query?: { fromPage: string }) =>
  pages.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle, pageState: tasks[pageTitle], ...query })

/** Whoever belongs to no enterprise wants something that only enterprises can do. */
export function askToJoin(): void {
  toast('请先加入组织')
  void openUnits('加入组织')
}
