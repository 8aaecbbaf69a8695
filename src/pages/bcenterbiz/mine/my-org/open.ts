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

/** The user's organisations, or those that he can get into: the title says what for. */
export const openMyEnterprises = (pageTitle: keyof typeof actionsByTitle, query?: { fromPage: string }) =>
  pages.open('/pages/bcenterbiz/mine/my-org/index', { pageTitle, pageState: actionsByTitle[pageTitle], ...query })

/** Whoever belongs to no enterprise wants something that only enterprises can do. */
export function askToJoin(): void {
  toast('请先加入组织')
  void openMyEnterprises('加入组织')
}
