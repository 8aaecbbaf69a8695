import { defineComponent } from 'vue'
import type { BizApp, BizMenu, BizRoute } from '@/http/groups/bizs'
import { factoryModel, rescueModel, wasteOilModel } from '@/utils/models'
import { factoryRouteMixin } from './factoryRouteMixin'
import { wasteOilRouteMixin } from './wasteOilRouteMixin'

/** A menu as the lists of the home pages and of the application centre hold it. */
export type OpenableMenu = Pick<BizMenu, 'id' | 'showName'> &
  Partial<Pick<BizMenu, 'type' | 'appId' | 'bizId' | 'pageId' | 'functionIds' | 'openCreateWindow'>>

export interface MenuOptions {
  /** Stands in for what the menu says about its app. */
  app?: Pick<BizApp, 'id' | 'functionIds' | 'pageId'>
  /** The unit that the server is asked for; else the page's own. */
  systemid?: string
  fromAppCenter?: boolean
  /** What the opened page gets beside the menu. With `fromPage` "IM" only records can be opened, to be shared in a chat. */
  parameters?: { fromPage?: string; systemid?: string; icon?: string }
}

const includes = (text: string | undefined, part: string) => Boolean(text?.includes(part))

/** Where a menu leads: a page, or a text that says why there is none. */
export function targetOf(
  menu: OpenableMenu,
  route: BizRoute | null | undefined,
  { app, parameters }: MenuOptions = {},
): { page: string; query: Record<string, unknown> } | string {
  const isShared = parameters?.fromPage === 'IM'
  if (!route?.id && !route?.code) return '当前菜单未绑定功能，请联系配置管理员'
  if (includes(route.code, 'report')) {
    if (isShared) return '报表无法分享'
    const { reportId, reportVersion } = route.config ?? {}
    return { page: `/pages/enterprise/report${Number(reportVersion) === 3 ? '-v2' : ''}/index/index`, query: { reportId } }
  }
  const isList = includes(route.mobilePageName, 'form-list')
  if (isShared && !isList) return '流程表单无法分享'
  return {
    page: isList ? '/pages/enterprise/form-list/index' : '/pages/enterprise/affair/manage',
    query: {
      bizId: app?.id ?? menu.bizId,
      pageId: route.id,
      menuId: menu.id,
      openCreateWindow: !isShared && menu.openCreateWindow,
      functionId: route.functions?.[0],
      showName: menu.showName,
      state: 1,
      ...parameters,
    },
  }
}

/** Opens the menus of an enterprise's apps and of the trade models. */
export const menuRouteMixin = defineComponent({
  mixins: [factoryRouteMixin, wasteOilRouteMixin],
  data: () => ({ isOpeningMenu: false }),
  methods: {
    async openMenu(menu: OpenableMenu, options: MenuOptions = {}) {
      if (this.isOpeningMenu) return
      this.isOpeningMenu = true
      try {
        if (menu.type === 'DIGITAL_MALL') return await this.openModel(menu, options.fromAppCenter)
        const { id: bizId, functionIds, pageId } = options.app ?? { ...menu, id: menu.bizId }
        const parameters = { functionId: functionIds?.[0], menuId: menu.id, systemid: options.systemid }
        const route = await this.$d.api.bizs.getBizsRouter<BizRoute | null>(parameters, [bizId, pageId])
        if (!this.$page.isTop) return
        const target = targetOf(menu, route, options)
        if (typeof target === 'string') this.$page.frame?.toast(target)
        else await this.$pages.open(target.page, target.query)
      } catch {
        // the call has told the user
      } finally {
        this.isOpeningMenu = false
      }
    },
    async openModel({ id, appId, bizId }: OpenableMenu, fromAppCenter?: boolean): Promise<void> {
      const isOf = (model: string) => appId === model || bizId === model
      if (isOf(rescueModel)) await this.$pages.open('/pages/rescue/list/index', { id })
      else if (isOf(factoryModel)) await this.toFactoryModel(id, fromAppCenter)
      else if (isOf(wasteOilModel)) await this.toWasteOilModel(id)
    },
  },
})
