import { pages } from '@/shell/pages'
import type { ListKey } from '@/components/market/lists/kinds'

interface ListSearch {
  keyType: ListKey
  /** If missing, the user enters it. */
  matchText?: string
  /** Code of a resource type; `typeName` is then the title of the list. */
  resourceType?: string
  typeName?: string
}

export const searchList = (query: ListSearch) => pages.open('/pages/market/list-search/index', { ...query })
