/*
 * Builds the tab lists of the app and of waste-oil collection, as a new array on each call.
 * Edition settings decide on the chat tab, the arguments on the rest.
 */
import { dEnv } from '@/edition'
import type { DisplayMode, ModelTab, TabBarItem } from './records'

/**
 * Without `selected`, "qiye" becomes "qiye-fill" while selected.
 */
const tab = (pagePath: string, icon: string, text: string, selected = `${icon}-fill`): TabBarItem => ({
  pagePath,
  iconPath: icon,
  selectedIconPath: selected,
  text,
})

const chatPage = dEnv.KOLT_IM ? '/pages/im/components/ImConversation/index' : '/pages/root/index'

/** The tabs of the app; handheld terminals have none. */
export function appTabs(mode: DisplayMode, showMarket: boolean): TabBarItem[] {
  // Without this return, "PDA" would get the large home page below.
  if (mode === 'PDA') return []
  const home = `/pages/bcenterbiz/index/${mode === 'default' ? 'index' : 'index-large'}/index`
  // Positions depend on the conditions: home has index 0, but 1 with the market.
  return [
    ...(showMarket ? [tab('/pages/market/index/index', 'shichang', '市场')] : []),
    tab(home, 'qiye', showMarket ? '企业' : '首页'),
    ...(Number(dEnv.NO_IM) === 1 ? [] : [tab(chatPage, 'hudong', '互动')]),
    tab('/pages/bcenterbiz/mine/index/index', 'wode', '我的'),
  ]
}

/** The tabs of waste-oil collection. */
export function wasteOilTabs(isStaff: boolean, isRecycler: boolean): ModelTab[] {
  const hall = isRecycler
    ? { icon: 'huishoudating', selectedIcon: 'huishoudating', text: '回收大厅' }
    : { icon: 'qiyeshebei_weixuanzhong', selectedIcon: 'qiyeshebei', text: '企业设备' }
  // Without a staff role, "我的" is the only tab and has index 0 instead of 1.
  return [
    ...(isStaff ? [{ pagePath: '/pages/waste-oil/tabs/server-index/index', ...hall }] : []),
    { pagePath: '/pages/waste-oil/tabs/my-index/index', icon: 'wode_weixuanzhong', selectedIcon: 'wode', text: '我的' },
  ]
}
