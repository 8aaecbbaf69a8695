import type { MenuTab } from '@/http/groups/form'
import { storage, storedMap } from '@/shell/storage'

/** Tabs and filters when the menu was last open, to reserve their space until they are loaded. */
export interface ListHeader {
  tabs: MenuTab[]
  hasFilters: boolean
}

const key = 'listBars'

export const readListHeader = (menuId = ''): ListHeader | undefined => storedMap<ListHeader>(key).get(menuId)

export function saveListHeader(menuId = '', header: ListHeader): void {
  const all = storedMap<ListHeader>(key)
  all.delete(menuId)
  storage.set(key, [...all.set(menuId, header)].slice(-50))
}
