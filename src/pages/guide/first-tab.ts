import { pages } from '@/shell/pages'
import type { StoreKeys } from '@/store'
import { currentIndexUrl } from '@/utils/utils'

/** Where the app begins. */
export const firstTab = ({ vTabBarData }: Pick<StoreKeys, 'vTabBarData'>): string =>
  vTabBarData.find(({ pagePath }) => pages.isOpenToUsers(pagePath))?.pagePath ?? currentIndexUrl()
