import { isMenu } from '@/components/app-rows/centre-rows'
import type { BizApp, BizMenu } from '@/http/groups/bizs'
import { includesText } from '@/utils/texts'

/** The apps that `text` names, whole; of the others the directories that it names, whole, and the menus. */
export function findApps(apps: readonly BizApp[], text: string): BizApp[] {
  const isNamed = ({ showName }: { showName?: string }) => includesText(showName, text)
  const found = (menu: BizMenu): BizMenu[] => {
    if (isNamed(menu)) return [menu]
    const children = (menu.children ?? []).flatMap(found)
    return isMenu(menu) || !children.length ? children : [{ ...menu, children }]
  }
  return apps.flatMap((app) => {
    if (isNamed(app)) return [app]
    const menuList = (app.menuList ?? []).flatMap(found)
    return menuList.length ? [{ ...app, menuList }] : []
  })
}
