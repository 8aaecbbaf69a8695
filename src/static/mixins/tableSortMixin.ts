import { defineComponent } from 'vue'
import { typesWithValue } from '@/components/kolt-form/elementTypes'
import type { SortRequest, TableColumn } from './table'

/** Tapping a header sorts by its column: descending, ascending, default order. */
export default defineComponent({
  props: {
    formTableSort: Boolean,
  },
  emits: ['sortEvent'],
  data: () => ({
    /** The column sorted last. */
    currentThUn: '',
    /** Field types that can't be sorted. */
    notSortArray: typesWithValue('pictures', 'files'),
  }),
  methods: {
    showTableSortBtn(un?: string): boolean {
      return this.formTableSort && !!un && !this.notSortArray.some((kind) => un.includes(kind))
    },
    sortClick(column: TableColumn) {
      const { un = '' } = column
      if (!this.showTableSortBtn(un)) return
      const isNew = un !== this.currentThUn
      this.currentThUn = un
      column.asc = isNew || column.asc === 3 ? 1 : column.asc === 1 ? 2 : 3
      const request: SortRequest | null = column.asc === 3 ? null : { un, asc: column.asc === 2 }
      this.$emit('sortEvent', request)
    },
  },
})
