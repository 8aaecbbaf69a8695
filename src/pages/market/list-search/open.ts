import { pages } from '@/shell/pages'
import type { ListKey } from '@/components/market/lists/kinds'

interface ListSearch {
  keyType: ListKey
  /** Without one the user types it. */
  matchText?: string
  /** The code of a resource type, and what the list is called then. */
  resourceType?: string
  typeName?: string
}

/** Searches one list of the market. */
export const searchList = (query: ListSearch) => pages.open('/pages/market/list-search/index', { ...query })
