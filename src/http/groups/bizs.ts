import type { PageRecord } from './form'
import { asList, type EndpointGroup } from '../endpoints'

/** A menu entry of an app; "Directory" only contains others, "Mixture" also opens a page. */
export interface BizMenu {
  id: string
  /** "DIGITAL_MALL" for a trade model. */
  type: string
  menuType?: 'Menu' | 'Mixture' | 'Directory'
  appId: string
  bizId: string
  pageId: string
  functionIds: string[]
  showName: string
  /** A file id. */
  icon: string
  iconName?: string
  openCreateWindow?: boolean
  children?: BizMenu[]
}

export interface BizApp {
  id: string
  type: string
  showName: string
  icon: string
  pageId: string
  functionIds: string[]
  menuList: BizMenu[]
}

/** The page that a menu entry opens. */
export interface BizRoute {
  id: string
  code: string
  mobilePageName: string
  functions: string[]
  config: { reportId?: string; reportVersion?: number }
}

/** An app with pages for handheld terminals. */
export interface PdaApp {
  id: string
  info: { name: string; extendsAtts: { mainpage: string } }
  menuList: { id: string; bizId: string; showName: string; openCreateWindow?: boolean; config: { logo: string } }[]
}

export interface BizsResponses {
  getFunctionId: PageRecord
  getCanUseBizApps: BizApp[]
  getPDABizApps: PdaApp[] | null
  getFrequentlyUsedBizApps: BizMenu[]
  getBizsRouter: BizRoute | null
  /** `groupName` of a saved view: "app:module:group:page:name". */
  getViewInfo: { groupName?: string } | null
  getBizRoles: { id: string; roleName: string }[]
  getMenu: { name: string }[]
}

export const bizs = {
  gets: [
    asList(['getCanUseBizApps', '/aggregation/app/menus']),
    ['getPDABizApps', '/bizs/accessible_pda_list'],
    asList(['getFrequentlyUsedBizApps', '/aggregation/menus/my_config_menus']),
    ['getFunctionId', '/bizs/run_{0}/pages/{1}/info'],
    ['getBizsRouter', '/bizs/run_{0}/pages/{1}/router'],
    ['getViewInfo', '/bizs/{0}/functions/{1}/info'],
    asList(['getBizRoles', '/bizs/{0}/roles/searchlist']),
    asList(['getMenu', '/purview/datas/tree']),
  ],
  posts: [['setFrequentlyUsedBizApps', '/portal_fast_menu/my_menu']],
} as const satisfies EndpointGroup
