import type { MenuTab } from '@/http/groups/form'
import { storage, storedMap } from '@/shell/storage'

/** What stood above the records of a menu when it was last open: it has its room before the answers come. */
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
