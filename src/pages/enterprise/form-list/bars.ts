import type { MenuTab } from '@/http/groups/form'
import { storage } from '@/shell/storage'

/** What stood above the records of a menu when it was last open: it has its room before the answers come. */
export interface Bars {
  tabs: MenuTab[]
  hasFilters: boolean
}

const key = 'listBars'

function known(): Map<string, Bars> {
  const kept = storage.get<[string, Bars][]>(key)
  return new Map(Array.isArray(kept) ? kept.filter(Array.isArray) : [])
}

export const barsOf = (menuId = ''): Bars | undefined => known().get(menuId)

export function keepBars(menuId = '', bars: Bars): void {
  const all = known()
  all.delete(menuId)
  storage.set(key, [...all.set(menuId, bars)].slice(-50))
}
