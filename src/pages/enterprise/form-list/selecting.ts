import { defineComponent } from 'vue'
import type { ListRow } from '@/components/records/list-row'
import { startByItself } from './starting'

/** The rows that the user is about to work with: one, or several at once. */
export const selectRows = defineComponent({
  mixins: [startByItself],
  data: () => ({
    /** Several rows can be chosen. */
    isCheckbox: false,
    checked: {} as Record<string, boolean>,
  }),
  computed: {
    selected(): ListRow[] {
      return this.list.rows.filter(({ id }) => this.checked[id])
    },
    isCheckAll(): boolean {
      return this.selected.length > 0 && this.selected.length === this.list.rows.length
    },
  },
  watch: {
    'list.rows'() {
      this.checked = {}
    },
    current: 'endBatch',
  },
  methods: {
    check({ id }: ListRow) {
      const isChecked = !this.checked[id]
      if (this.isCheckbox) this.checked[id] = isChecked
      else this.checked = { [id]: isChecked }
    },
    checkAll() {
      this.checked = this.isCheckAll ? {} : Object.fromEntries(this.list.rows.map(({ id }) => [id, true]))
    },
    endBatch() {
      this.isCheckbox = false
      this.checked = {}
    },
    /** One row takes the function for one, unless the user holds only the other. */
    deleteSelected() {
      const { Delete, BatchDelete } = this.myFunctions
      const fn = this.selected.length === 1 ? (Delete ?? BatchDelete) : BatchDelete
      if (fn) this.askToDelete(fn, this.selected)
    },
  },
})
