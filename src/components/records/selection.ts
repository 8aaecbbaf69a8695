import { reactive, watch } from 'vue'
import type { PagedList } from '@/components/kolt-paging/paged-list'

/** The rows of a list that the user is about to work with: one, or several at once. Other rows begin without a choice. */
export function selectionOf<Row extends { id: string }>(list: PagedList<Row>) {
  const selection = reactive({
    /** The user chooses several. */
    isBatch: false,
    ids: new Set<string>(),
    get rows(): Row[] {
      return list.rows.filter(({ id }) => selection.ids.has(id))
    },
    get isAll(): boolean {
      return selection.ids.size > 0 && selection.ids.size === list.rows.length
    },
    toggle({ id }: Row): void {
      const isChosen = selection.ids.delete(id)
      if (isChosen) return
      if (!selection.isBatch) selection.ids.clear()
      selection.ids.add(id)
    },
    toggleAll(): void {
      selection.ids = new Set(selection.isAll ? [] : list.rows.map(({ id }) => id))
    },
    end(): void {
      selection.isBatch = false
      selection.ids.clear()
    },
  })
  watch(
    () => list.rows,
    () => selection.ids.clear(),
    { flush: 'sync' },
  )
  return selection
}
