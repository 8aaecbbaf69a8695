import type { MenuTab } from '@/http/groups/form'
import { storage, storedMap } from '@/shell/storage'

/** What stood above the records of a menu when it was last open: it has its room before the answers come. */
export interface Bars {
  tabs: MenuTab[]
  hasFilters: boolean
}

const key = 'listBars'

export const barsOf = (menuId = ''): Bars | undefined => storedMap<Bars>(key).get(menuId)

export function keepBars(menuId = '', bars: Bars): void {
  const all = storedMap<Bars>(key)
  all.delete(menuId)
  storage.set(key, [...all.set(menuId, bars)].slice(-50))
}
