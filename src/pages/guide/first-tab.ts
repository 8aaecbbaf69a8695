import type { Component, ComponentOptions, ComponentPublicInstance } from 'vue'
import type { StoreKeys } from '@/store'
import { currentIndexUrl } from '@/utils/modes'

/** Where the app begins. In the care mode a visitor has no tabs: only its home page leads on from there. */
export function firstTab({ vTabBarData, vMode, vJWT }: Pick<StoreKeys, 'vTabBarData' | 'vMode' | 'vJWT'>): string {
  const [first] = vMode === 'large' && !vJWT ? [] : vTabBarData
  return first?.pagePath ?? currentIndexUrl()
}

/** What it begins with comes while something else is still shown. */
export const askAhead = async (tab: Promise<Component | undefined>, caller: ComponentPublicInstance): Promise<void> =>
  ((await tab) as ComponentOptions | undefined)?.askAhead?.(caller)
