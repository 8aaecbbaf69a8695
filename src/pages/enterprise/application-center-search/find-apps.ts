import { isMenu } from '@/components/app-rows/centre-rows'
import type { BizApp, BizMenu } from '@/http/groups/bizs'
import { includesText } from '@/utils/texts'

/** The apps that `text` names, whole; of the others the directories that it names, whole, and the menus. */
export function findApps(apps: readonly BizApp[], text: string): BizApp[] {
  const nameMatches = ({ showName }: { showName?: string }) => includesText(showName, text)
  const filterMenu = (menu: BizMenu): BizMenu[] => {
    if (nameMatches(menu)) return [menu]
    const children = (menu.children ?? []).flatMap(filterMenu)
    return isMenu(menu) || !children.length ? children : [{ ...menu, children }]
  }
  return apps.flatMap((app) => {
    if (nameMatches(app)) return [app]
    const menuList = (app.menuList ?? []).flatMap(filterMenu)
    return menuList.length ? [{ ...app, menuList }] : []
  })
}
