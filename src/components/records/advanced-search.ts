import { reactive } from 'vue'
import type { SearchField } from '@/http/groups/form'
import { editConditions, type AdvancedSearchRow } from '@/pages/enterprise/advanced-search/open'

/** Search conditions of a list, edited on a separate page. */
export interface AdvancedSearch {
  /** In the server's format; empty without conditions. */
  text: string
  drop(): void
  /** `confirmed` runs each time the user confirms the conditions. */
  ask(fields: SearchField[], confirmed: () => void): Promise<unknown>
}

export function advancedSearch(): AdvancedSearch {
  let rows: AdvancedSearchRow[] = []
  let isFirst = true
  const search: AdvancedSearch = reactive({
    text: '',
    drop() {
      search.text = ''
      rows = []
    },
    ask: (fields, confirmed) =>
      editConditions({ data: fields, defaultList: rows, showDefaultParam: isFirst }, ({ data, list }) => {
        search.text = data
        rows = list
        isFirst = false
        confirmed()
      }),
  })
  return search
}
