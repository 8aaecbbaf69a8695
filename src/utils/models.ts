import type { ModelTab } from '@/store'

/** The business ids of the trade models. */
export const rescueModel = '6408825e35b4b65f8100e093'
export const factoryModel = '64b8ae3ef8b54039438591ab'
export const wasteOilModel = '655ec06ff901502b4e826172'

/** The roles of road rescue that exist on the phone, as menus. */
export const rescueMobileMenus = [
  '6409873efb112e2333b09748',
  '6409873efb112e2333b09758',
  '6409873efb112e2333b09768',
  '6409873efb112e2333b09778',
  '6409873efb112e2333b09838',
  '6409873efb112e2333b09848',
]

/** The menu with which outsourced manufacturing is entered on either side. */
export const customerMenu = '64d88ed45e7cc7169c89c620'
export const factoryMenu = '64d88ed45e7cc7169c89c621'

const tab = (page: string, text: string, icon: string, selectedIcon = icon): ModelTab => ({
  pagePath: `/pages/trading/${page}`,
  text,
  icon,
  selectedIcon,
})

/** The menus of each side that exist on the phone, with their tabs in order; one has none. */
export const factoryTabs: Record<string, Record<string, ModelTab | undefined>> = {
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
export const factoryMobileMenus = Object.values(factoryTabs).flatMap(Object.keys)

const wasteOilMobileMenus = [
  '655ec627ca849c67f33b4186',
  '655ec627ca849c67f33b4184',
  '655ec627ca849c67f33b4183',
  '655ec7506ddd070e85251f59',
  '655ec7506ddd070e85251f57',
  '655ec7506ddd070e85251f58',
]

/** Tells whether waste-oil collection has anything for the phone in this menu tree. */
export const hasMobileMenus = (menus: { children?: { id: string }[] }[]): boolean =>
  Boolean(menus[0]?.children?.some(({ id }) => wasteOilMobileMenus.includes(id)))
