/*
 * Decides which menus of the trade models are offered in the app, and opens a model from one of
 * them. Tables of ids link a menu to its side of the model and, for outsourced manufacturing, to
 * its tabs. `entriesOf` filters by these ids, and `openModel` selects the way to open by the ids
 * in the menu. Except for road rescue, opening first asks the server, then puts role data in the
 * store, and only then opens a page.
 */
import type { ComponentCustomProperties } from 'vue'
import { openMyEnterprises } from '@/pages/bcenterbiz/mine/my-org/open'
import { dialog, toast } from '@/shell/notices'
import type { ModelTab, Store } from '@/store'
import {
  customerMenu,
  customerSide,
  factoryMenu,
  factoryModel,
  factorySide,
  rescueMenus,
  rescueModel,
  wasteOilModel,
  wasteProducer,
  wasteRecycler,
} from './models'
import { adoptModelRole } from './units'

/**
 * Without `selectedIcon`, a tab has the same icon in both states, as on the factory side.
 */
const tab = (page: string, text: string, icon: string, selectedIcon = icon): ModelTab => ({
  pagePath: `/pages/trading/${page}`,
  text,
  icon,
  selectedIcon,
})

/** By side: the menus that exist in the app, with their tabs in order. One menu has no tab. */
const factoryTabs: Record<string, Record<string, ModelTab | undefined>> = {
  [customerMenu]: {
    '64b8ae3ef8b54039438591b7': tab('custom-index/index', '找加工', 'zhaojiagong', 'zhaojiagong_xuanzhong'),
    '64b8ae3ef8b54039438591b5': tab('production-plan/index', '生产计划', 'shengchanjihua', 'shengchanjihua_xuanzhong'),
    '64b8ae3ef8b54039438591b6': tab('factory/factory', '工厂库', 'gongchangku', 'gongchangku_xuanzhong'),
    '64b8ae3ef8b54039438591b4': tab('order/index', '订单', 'dingdan', 'dingdan_xuanzhong'),
    '64b8ae3ef8b54039438591b3': undefined,
  },
  [factoryMenu]: {
    '64d88ed45e7cc7169c89c625': tab('server-index/index', '需求池', 'zhaojiagong'),
    '64d9cbe9f4284c3d14f0f980': tab('order/index', '订单', 'dingdan'),
  },
}
/**
 * An unlisted menu gives `undefined` here, so `openModel` doesn't ask whether the enterprise is a
 * customer.
 */
const factorySides: Record<string, string> = { [customerMenu]: customerSide, [factoryMenu]: factorySide }
/**
 * Includes the id without a tab, so a menu with just that child is still listed by `entriesOf`.
 */
const factoryMobileMenus = Object.values(factoryTabs).flatMap(Object.keys)

const wasteOilSides: Record<string, string> = { '655ec035aedc182e5a662530': wasteRecycler, '655ec035aedc182e5a662531': wasteProducer }
const wasteOilMobileMenus = [
  '655ec627ca849c67f33b4186',
  '655ec627ca849c67f33b4184',
  '655ec627ca849c67f33b4183',
  '655ec7506ddd070e85251f59',
  '655ec7506ddd070e85251f57',
  '655ec7506ddd070e85251f58',
]

interface ModelMenu {
  id: string
  showName: string
  children?: { id: string }[]
}

/** The menus that open a trade model in the app; `undefined` for an unknown model. */
export function entriesOf<Menu extends ModelMenu>({
  id: model,
  showName,
  menuList = [],
}: {
  id: string
  showName: string
  menuList: Menu[]
}) {
  const leadsTo = (menus: string[]) => (menu: Menu) => Boolean(menu.children?.some(({ id }) => menus.includes(id)))
  // Rescue menus are matched by their own ids and keep their names; the other models are matched
  // by the ids of the children.
  if (model === rescueModel) return menuList.filter(({ id }) => Object.values(rescueMenus).includes(id))
  // The cut comes before the filter: if the first menu has no matching child, the result is empty,
  // even if a later one has.
  if (model === wasteOilModel)
    return menuList
      .slice(0, 1)
      .filter(leadsTo(wasteOilMobileMenus))
      .map((menu) => ({ ...menu, showName }))
  if (model !== factoryModel) return undefined
  const sides = menuList.filter(leadsTo(factoryMobileMenus))
  return sides.map((menu) => ({ ...menu, showName: menu.id === factoryMenu ? '加工企业' : '委托企业' }))
}

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | '$pages' | '$store' | 'vCurrentUnit' | 'vUnits' | 'vWTabbar'>

/** Opens a trade model with the menu of one side. `asksToJoin`: as in `MenuOptions`. */
export async function openModel(host: Host, menu: { id: string; appId?: string; bizId?: string }, asksToJoin = false): Promise<void> {
  const isOf = (model: string) => menu.appId === model || menu.bizId === model
  // The order matters: an offer to join comes before the customer check, which costs a request and
  // is made just for the customer side.
  if (isOf(rescueModel)) await host.$pages.open('/pages/rescue/list/index', { id: menu.id })
  else if (isOf(wasteOilModel)) await openWasteOil(host, menu.id)
  else if (!isOf(factoryModel)) return
  else if (asksToJoin && !host.vUnits.length) offerToJoin(host)
  else if (factorySides[menu.id] !== customerSide || (await isCustomer(host))) await openFactory(host, menu.id)
  else if (host.$page.isTop)
    await dialog({ content: '请先到PC端申请入驻"栖梭云集"交易模型的"委托企业"身份', maskCloseAble: true, showCancel: false })
}

function offerToJoin({ $page, $pages }: Host): void {
  $page.frame?.showConfirm({
    content: '使用栖梭云坊前，您需要先入驻成为企业并申请加入交易模型',
    maskCloseAble: true,
    confirmText: '加入组织',
    confirm: () => openMyEnterprises('加入组织'),
    cancelText: '企业入驻',
    cancelStyle: { color: 'var(--primary-text)' },
    // Cancelling is a second choice here, not a way to dismiss the question.
    cancel: () => $pages.open('/pages/bcenterbiz/enterprise-settlement/index'),
  })
}

/** Whether the enterprise has registered as a customer. */
async function isCustomer({ $d, vCurrentUnit }: Host): Promise<boolean> {
  const models = await $d.api.trading.getAllInitModelList4Page({ systemid: vCurrentUnit.uniqueCode })
  // A missing list, model or side counts as not registered.
  const sides = models?.aaData?.find(({ id }) => id === factoryModel)?.classificationVOList
  return Boolean(sides?.find(({ id }) => id === customerSide)?.isEnter)
}

async function openFactory(host: Host, menuId: string): Promise<void> {
  const { $d, $page, $pages, vCurrentUnit } = host
  const menus = await $d.api.trading.getFactoryModelMenus({ systemid: vCurrentUnit.uniqueCode })
  // No answer ends this silently, while an empty list goes on to the message below.
  if (!menus || !$page.isTop) return
  const side = factoryTabs[menuId] ?? {}
  // Keeps the menu without a tab: if the server sends the ids ending in b3 and b4, both are
  // stored, but only b4 gives a tab.
  const availableMenus = menus.map(({ id }) => id).filter((id) => id in side)
  // Going through the table, not the server's list, keeps the tabs in the table's order.
  const tabs = Object.entries(side).flatMap(([id, tab]) => (tab && availableMenus.includes(id) ? tab : []))
  if (!tabs[0]) return toast('没有权限！')
  // Nothing is stored before the last early return, so a refused entry leaves the previous role
  // and tabs in place. The index 0 below matches the tab that is opened at the end.
  $d.setStore('vtCurrentRoleMenu', availableMenus)
  $d.setStore('vtEnterpriseInfoState', '')
  $d.setStore('vtTabbar', tabs)
  $d.setStore('vtCurrentTabbar', 0)
  $d.setStore('vtCurrentEcId', factorySides[menuId])
  adoptModelRole(host)
  await $pages.open(tabs[0].pagePath)
}

async function openWasteOil(host: Host, menuId: string): Promise<void> {
  const roleList = await host.$d.api.wasteOil.getRoleList<Store['vWRoleList'] | null>({ systemid: host.vCurrentUnit.uniqueCode })
  // The user may have left the page during the request; then the stored role must not change.
  if (!host.$page.isTop) return
  if (!roleList) return toast('没有权限！')
  host.$store.vWUtilsChange({ enterpriseClassificationId: wasteOilSides[menuId] ?? '', roleList })
  adoptModelRole(host)
  // Opens the last tab, unlike `openFactory`. The tabs are read after the role is stored, and
  // there must be at least one.
  await host.$pages.open(host.vWTabbar.at(-1)!.pagePath)
}
