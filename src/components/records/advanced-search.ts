import { reactive } from 'vue'
import type { SearchField } from '@/http/groups/form'
import { editConditions, type AdvancedSearchRow } from '@/pages/enterprise/advanced-search/open'

/** The conditions that the user sets for a list on a page of their own. */
export interface AdvancedSearch {
  /** As the server reads them; empty for none. */
  text: string
  drop(): void
  /** `confirmed` runs whenever the user has set them. */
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
