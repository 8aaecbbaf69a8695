import { reactive, watch } from 'vue'
import type { PagedList } from '@/components/kolt-paging/paged-list'

/** The rows of a list that the user is about to work with: one, or several at once. Only another search begins without a choice. */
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
      // The rows are about to make way for others.
      if (list.outdated || selection.ids.delete(id)) return
      // One by one: only the rows that change are drawn again.
      if (!selection.isBatch) for (const other of selection.ids) selection.ids.delete(other)
      selection.ids.add(id)
    },
    toggleAll(): void {
      selection.ids = new Set(selection.isAll ? [] : list.rows.map(({ id }) => id))
    },
    /** `true`: several were being chosen. */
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
  // At once: what is offered for a choice must not change under the finger when the answer comes.
  watch(
    () => list.outdated,
    (isOutdated) => isOutdated && selection.ids.clear(),
    { flush: 'sync' },
  )
  return selection
}
