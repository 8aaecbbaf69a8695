import type { Component, ComponentOptions, ComponentPublicInstance } from 'vue'
import { tabStorage } from '@/shell/storage'
import { isReloaded } from '@/shell/system'
import type { StoreKeys } from '@/store'
import { currentIndexUrl } from '@/utils/modes'

/** Where the app begins; a reload does so where he was. In the care mode a visitor has no tabs: only its home page leads on from there. */
export function firstTab({ vTabBarData, vMode, vJWT }: Pick<StoreKeys, 'vTabBarData' | 'vMode' | 'vJWT'>): string {
  const tabs = vMode === 'large' && !vJWT ? [] : vTabBarData
  const previousTab = isReloaded && tabStorage.get('tabPage')
  return (tabs.find(({ pagePath }) => pagePath === previousTab) ?? tabs[0])?.pagePath ?? currentIndexUrl()
}

/** What it begins with comes while something else is still shown. */
export const prefetchData = async (tab: Promise<Component | undefined>, caller: ComponentPublicInstance): Promise<void> =>
  ((await tab) as ComponentOptions | undefined)?.prefetchData?.(caller)
