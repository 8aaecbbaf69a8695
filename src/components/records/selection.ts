import { reactive, watch } from 'vue'
import type { PagedList } from '@/components/kolt-paging/paged-list'

/** The selected rows of a list: one, or several in batch mode. A new search clears them, a reload doesn't. */
export function selectionOf<Row extends { id: string }>(list: PagedList<Row>) {
  const selection = reactive({
    /** Several rows can be selected. */
    isBatch: false,
    ids: new Set<string>(),
    get rows(): Row[] {
      return list.rows.filter(({ id }) => selection.ids.has(id))
    },
    get isAll(): boolean {
      return selection.ids.size > 0 && selection.ids.size === list.rows.length
    },
    toggle({ id }: Row): void {
      // The rows are about to be replaced.
      if (list.outdated || selection.ids.delete(id)) return
      // One by one, so that only changed rows render again.
      if (!selection.isBatch) for (const other of selection.ids) selection.ids.delete(other)
      selection.ids.add(id)
    },
    toggleAll(): void {
      selection.ids = new Set(selection.isAll ? [] : list.rows.map(({ id }) => id))
    },
    /** Returns whether several rows could be selected. */
    end(): boolean {
      const { isBatch } = selection
      selection.isBatch = false
      selection.ids.clear()
      return isBatch
    },
  })
  watch(
    () => list.rows,
    (rows) => {
      const listed = new Set(rows.map(({ id }) => id))
      for (const id of selection.ids) if (!listed.has(id)) selection.ids.delete(id)
    },
    { flush: 'sync' },
  )
  // At once: the actions for a selection must not change under the finger when the response arrives.
  watch(
    () => list.outdated,
    (isOutdated) => isOutdated && selection.ids.clear(),
    { flush: 'sync' },
  )
  return selection
}
