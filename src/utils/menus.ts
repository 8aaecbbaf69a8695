import type { ComponentCustomProperties } from 'vue'
import { earlyOverlay } from '@/http/endpoints'
import type { BizApp, BizMenu, BizRoute } from '@/http/groups/bizs'
import { isMedia } from '@/shell/addresses'
import { toast } from '@/shell/notices'
import { serverAddress } from '@/shell/system'
import { openModel } from './model-entries'
import { showError } from './show-error'

/** The fields of a menu that are used to open it. */
export type OpenableMenu = Pick<BizMenu, 'id' | 'showName'> &
  Partial<Pick<BizMenu, 'type' | 'appId' | 'bizId' | 'pageId' | 'functionIds' | 'openCreateWindow'>>

export interface MenuOptions {
  /** Replaces the menu's own data about its app. */
  app?: Pick<BizApp, 'id' | 'functionIds' | 'pageId'>
  /** The enterprise for the request; by default the page's. */
  systemid?: string
  /** Offers a user without an enterprise to join one instead of opening outsourced manufacturing. */
  asksToJoin?: boolean
  /** More parameters for the opened page. With `fromPage` "IM", only record lists open, to share a record in a chat. */
  parameters?: { fromPage?: string; systemid?: string; systemId?: string; icon?: string; functionId?: string; serviceId?: string }
}

export interface Target {
  page: string
  query: Record<string, unknown>
}

/** The icon selected for a menu: the name of a glyph, or the address of a picture, unless it could call an endpoint. */
export function chosenIcon(iconName = ''): string {
  if (!iconName.includes('/')) return iconName
  return isMedia(iconName) ? new URL(iconName, serverAddress).href : ''
}

const includes = (text: string | undefined, part: string) => Boolean(text?.includes(part))

/** Some servers send the version as a text. */
export const isThirdVersion = ({ reportVersion }: { reportVersion?: number | string | null }): boolean => Number(reportVersion) === 3

export const reportTarget = ({ reportId, reportVersion }: { reportId?: string; reportVersion?: number | string | null }): Target => ({
  page: `/pages/enterprise/report${isThirdVersion({ reportVersion }) ? '-v2' : ''}/index/index`,
  query: { reportId },
})

/** The page that a menu opens, or a message why there is none. */
export function targetOf(menu: OpenableMenu, route: BizRoute | null | undefined, { app, parameters }: MenuOptions = {}): Target | string {
  const isShared = parameters?.fromPage === 'IM'
  if (!route?.id && !route?.code) return '当前菜单未绑定功能，请联系配置管理员'
  if (includes(route.code, 'report')) return isShared ? '报表无法分享' : reportTarget(route.config ?? {})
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

/** Requests the page of an app's menu and opens it. The HTTP layer reports a failed request. */
export async function openMenuPage(
  menu: OpenableMenu,
  options: MenuOptions,
  { $d, $page, $pages }: Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>,
): Promise<void> {
  const { id: bizId, functionIds, pageId } = options.app ?? { ...menu, id: menu.bizId }
  const parameters = { functionId: functionIds?.[0], menuId: menu.id, systemid: options.systemid }
  const route = await $d.api.bizs.getBizsRouter(parameters, [bizId, pageId], earlyOverlay)
  if (!$page.isTop) return
  const target = targetOf(menu, route, options)
  if (typeof target === 'string') toast(target)
  else await $pages.open(target.page, target.query)
}

/** Opens a menu of an app or of a trade model. */
export async function openMenu(host: Parameters<typeof openModel>[0], menu: OpenableMenu, options: MenuOptions = {}): Promise<void> {
  try {
    if (menu.type === 'DIGITAL_MALL') await openModel(host, menu, options.asksToJoin)
    else await openMenuPage(menu, options, host)
  } catch (failure) {
    showError(failure)
  }
}
