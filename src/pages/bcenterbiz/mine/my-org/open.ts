import { orgAction } from '@/components/org-list/org-action'
import { toast } from '@/shell/notices'
import { pages } from '@/shell/pages'

const actionsByTitle = {
  我的组织: orgAction.switch,
  切换组织: orgAction.switch,
  选择组织: orgAction.share,
  关联组织: orgAction.relate,
  加入组织: orgAction.join,
}

/** Opens the user's organisations, or those that the user can join, as the title says. */
export const openMyEnterprises = (pageTitle: keyof typeof actionsByTitle, query?: { fromPage: string }) =>
  pages.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle, pageState: actionsByTitle[pageTitle], ...query })

/** For users without an enterprise who want to do something that needs one. */
export function askToJoin(): void {
  toast('请先加入组织')
  void openMyEnterprises('加入组织')
}
