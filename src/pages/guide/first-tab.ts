import type { Component, ComponentOptions, ComponentPublicInstance } from 'vue'
import { tabStorage } from '@/shell/storage'
import { isReloaded } from '@/shell/system'
import type { StoreKeys } from '@/store'
import { currentIndexUrl } from '@/utils/modes'

/** The first page; after a reload, the last open tab. In the large-text mode there are no tabs without a login, only the home page. */
export function firstTab({ vTabBarData, vMode, vJWT }: Pick<StoreKeys, 'vTabBarData' | 'vMode' | 'vJWT'>): string {
  const tabs = vMode === 'large' && !vJWT ? [] : vTabBarData
  const previousTab = isReloaded && tabStorage.get('tabPage')
  return (tabs.find(({ pagePath }) => pagePath === previousTab) ?? tabs[0])?.pagePath ?? currentIndexUrl()
}

/** Starts the requests of the first tab while another page is still shown. */
export const prefetchData = async (tab: Promise<Component | undefined>, caller: ComponentPublicInstance): Promise<void> =>
  ((await tab) as ComponentOptions | undefined)?.prefetchData?.(caller)
