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

/** One side of a trade model as a menu, with the icon of the model. */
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

/** The apps that the phone shows, without trade models that have no menus for it. */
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

/** `false` for a directory. If the server doesn't say what it is, an entry with children counts as one. */
export const isMenu = ({ menuType, children }: BizMenu) =>
  menuType === 'Menu' || menuType === 'Mixture' || (menuType !== 'Directory' && !children?.length)

/** The menus that are in no inner directory; the menus inside a menu follow it. */
const menusIn = (menus: BizMenu[]): BizMenu[] => menus.filter(isMenu).flatMap((menu) => [menu, ...menusIn(menu.children ?? [])])

/** The directories, outer ones first; each name includes those of its parents. */
function directoriesIn(menus: BizMenu[], path = ''): { id: string; showName: string; menus: BizMenu[] }[] {
  return menus.flatMap((menu) => {
    const { id, children = [] } = menu
    if (isMenu(menu)) return directoriesIn(children, path)
    const showName = path + (menu.showName ?? '')
    const subdirectories = directoriesIn(children, `${showName} / `)
    const ownMenus = menusIn(children)
    return ownMenus.length || !subdirectories.length ? [{ id, showName, menus: ownMenus }, ...subdirectories] : subdirectories
  })
}

/** The apps as rows: the name, the menus outside of directories, then each directory with its menus. */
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
