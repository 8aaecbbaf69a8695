import type { BizApp, BizMenu } from '@/http/groups/bizs'
import type { DisplayMode } from '@/store'
import {
  factoryMenu,
  factoryMobileMenus,
  factoryModel,
  hasMobileMenus,
  rescueMobileMenus,
  rescueModel,
  wasteOilModel,
} from '@/utils/models'

export const FREQUENTLY_USED_ID = 'frequently-used-title'

export type AppCenterTile = Pick<BizMenu, 'id' | 'type' | 'appId' | 'showName' | 'openCreateWindow' | 'icon' | 'iconName'>

export interface AppCenterRow {
  id: string
  type: 'App' | 'Directory' | 'Menu'
  /** The entry of the side index that the row belongs to. */
  section: string
  showName: string
  children: readonly AppCenterTile[]
}

/** The menus of a trade model that can be used on the phone. */
function modelMenus({ id: appId, icon, showName, menuList }: BizApp): BizMenu[] {
  const entry = (id: string, name: string): BizMenu => ({
    id,
    showName: name,
    icon,
    type: 'DIGITAL_MALL',
    menuType: 'Menu',
    appId,
    bizId: appId,
    pageId: '',
    functionIds: [appId],
  })
  if (appId === rescueModel) return menuList.filter(({ id }) => rescueMobileMenus.includes(id))
  if (appId === factoryModel) {
    const sides = menuList.filter(({ children }) => children?.some(({ id }) => factoryMobileMenus.includes(id)))
    return sides.map(({ id }) => entry(id, id === factoryMenu ? '加工企业' : '委托企业'))
  }
  if (appId === wasteOilModel) return hasMobileMenus(menuList) ? [entry(menuList[0]!.id, showName)] : []
  return menuList
}

/** The apps as the phone offers them; a trade model without anything for the phone is left out. */
export function offeredApps(apps: BizApp[]): BizApp[] {
  return apps.flatMap((app) => {
    if (app.type !== 'DIGITAL_MALL') return [app]
    const menuList = modelMenus(app)
    const isKnown = [rescueModel, factoryModel, wasteOilModel].includes(app.id)
    return isKnown && !menuList.length ? [] : [{ ...app, functionIds: [app.id], menuList }]
  })
}

export function tileRows(section: string, id: string, tiles: readonly AppCenterTile[], columns: number): AppCenterRow[] {
  return Array.from({ length: Math.ceil(tiles.length / columns) }, (_, i) => ({
    id: `${id}-${i + 1}`,
    type: 'Menu',
    section,
    showName: '',
    children: tiles.slice(i * columns, (i + 1) * columns),
  }))
}

/** Not a directory. */
export const isMenu = ({ menuType }: BizMenu) => menuType === 'Menu' || menuType === 'Mixture'

/** The apps as rows: the name, the menus without a directory, then each directory with its own. */
export function sortAppsChildren(apps: readonly BizApp[], columns: number): AppCenterRow[] {
  return apps.flatMap((app, i) => {
    const tile = ({ id, type, showName, openCreateWindow, icon, iconName }: BizMenu): AppCenterTile => ({
      id,
      type,
      appId: app.id,
      showName,
      openCreateWindow,
      icon,
      iconName,
    })
    const title = (id: string, type: 'App' | 'Directory', showName: string): AppCenterRow => ({
      id,
      type,
      section: app.id,
      showName,
      children: [],
    })
    const menus = app.menuList.filter(isMenu).map(tile)
    const directories = app.menuList.filter((menu) => !isMenu(menu))
    return [
      title(app.id, 'App', app.showName),
      ...tileRows(app.id, `${app.id}-directory${i + 1}`, menus, columns),
      ...directories.flatMap(({ id, showName, children = [] }) => [
        title(id, 'Directory', showName),
        ...tileRows(
          app.id,
          `${app.id}-${id}`,
          children.map((child) => ({ ...tile(child), type: 'Menu' })),
          columns,
        ),
      ]),
    ]
  })
}

/** In rpx. */
const heights = {
  default: { Frequent: 84, App: 96, Directory: 72, Menu: 168 },
  large: { Frequent: 104, App: 120, Directory: 100, Menu: 216 },
}
export const heightsOf = (mode: DisplayMode) => heights[mode === 'default' ? 'default' : 'large']
