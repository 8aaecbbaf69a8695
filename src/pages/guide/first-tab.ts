import type { StoreKeys } from '@/store'
import { currentIndexUrl } from '@/utils/utils'

/** Where the app begins. In the care mode a visitor has no tabs: only its home page leads on from there. */
export function firstTab({ vTabBarData, vMode, vJWT }: Pick<StoreKeys, 'vTabBarData' | 'vMode' | 'vJWT'>): string {
  const [first] = vMode === 'large' && !vJWT ? [] : vTabBarData
  return first?.pagePath ?? currentIndexUrl()
}
