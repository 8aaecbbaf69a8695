import { isMenu } from '@/components/app-rows/centre-rows'
import type { BizApp, BizMenu } from '@/http/groups/bizs'
import { includesText } from '@/utils/texts'

/** Apps whose name contains `text`, with all their menus; of the other apps, only the matching directories and menus. */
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
