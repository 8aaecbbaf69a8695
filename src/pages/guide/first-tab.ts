import type { StoreKeys } from '@/store'
import { currentIndexUrl } from '@/utils/utils'

/** Where the app begins. */
export const firstTab = ({ vTabBarData }: Pick<StoreKeys, 'vTabBarData'>): string => vTabBarData[0]?.pagePath ?? currentIndexUrl()
