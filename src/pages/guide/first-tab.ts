import { pages } from '@/shell/pages'
import type { StoreKeys } from '@/store'
import { currentIndexUrl } from '@/utils/utils'

/** Where the app begins. In the care mode a visitor has no tabs: only its home page leads on from there. */
export function firstTab({ vTabBarData, vMode, vJWT }: Pick<StoreKeys, 'vTabBarData' | 'vMode' | 'vJWT'>): string {
  const tabs = vMode === 'large' && !vJWT ? [] : vTabBarData
  return tabs.find(({ pagePath }) => pages.isOpenToUsers(pagePath))?.pagePath ?? currentIndexUrl()
}
