import type { BizApp, BizMenu } from '@/http/groups/bizs'
import type { DisplayMode } from '@/store'
import { rescueModel } from '@/utils/models'
import { entriesOf } from '@/utils/model-entries'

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

/** One side of a trade model is a menu on the phone, with the picture of the model. */
const asMenu = ({ id: appId, icon }: BizApp, { id, showName }: BizMenu): BizMenu => ({
  id,
  showName,
  icon,
  type: 'DIGITAL_MALL',
  menuType: 'Menu',
  appId,
  bizId: appId,
  pageId: '',
  functionIds: [appId],
})

/** The apps as the phone offers them; a trade model without anything for the phone is left out. */
export function offeredApps(apps: BizApp[]): BizApp[] {
  return apps.flatMap((app) => {
    if (app.type !== 'DIGITAL_MALL') return [app]
    const entries = entriesOf(app)
    if (entries && !entries.length) return []
    const menuList = !entries
      ? app.menuList
      : entries.map((entry) => (app.id === rescueModel ? { ...entry, children: undefined } : asMenu(app, entry)))
    return [{ ...app, functionIds: [app.id], menuList }]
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

/** Not a directory; where the server doesn't say it, what holds nothing is none. */
export const isMenu = ({ menuType, children }: BizMenu) =>
  menuType === 'Menu' || menuType === 'Mixture' || (menuType !== 'Directory' && !children?.length)

/** What stands in no directory further down; the menus within a menu follow it. */
const menusIn = (menus: BizMenu[]): BizMenu[] => menus.filter(isMenu).flatMap((menu) => [menu, ...menusIn(menu.children ?? [])])

/** The directories, each after the one that it lies in and with the names that lead to it. */
function directoriesIn(menus: BizMenu[], path = ''): { id: string; showName: string; menus: BizMenu[] }[] {
  return menus.flatMap((menu) => {
    const { id, children = [] } = menu
    if (isMenu(menu)) return directoriesIn(children, path)
    const showName = path + (menu.showName ?? '')
    const inner = directoriesIn(children, `${showName} / `)
    const own = menusIn(children)
    return own.length || !inner.length ? [{ id, showName, menus: own }, ...inner] : inner
  })
}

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
    const { menuList = [] } = app
    return [
      title(app.id, 'App', app.showName),
      ...tileRows(app.id, `${app.id}-directory${i + 1}`, menusIn(menuList).map(tile), columns),
      ...directoriesIn(menuList).flatMap(({ id, showName, menus }) => [
        title(id, 'Directory', showName),
        ...tileRows(
          app.id,
          `${app.id}-${id}`,
          menus.map((menu) => ({ ...tile(menu), type: 'Menu' })),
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
