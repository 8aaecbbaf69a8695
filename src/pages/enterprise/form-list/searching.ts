import { defineComponent } from 'vue'
import type { SortOption } from '@/components/OrderBy/order'
import { filtersOf, sortOptionsOf } from '@/components/records/search-options'
import type { SearchField } from '@/http/groups/form'
import { hideKeyboard } from '@/shell/device'
import { bus } from '@/shell/events'
import { toListFunction, type ListFunction } from './functions'
import { selectRows } from './selecting'

/** The ways to find records: words, filters, conditions, another order, and the scanner of a handheld terminal. */
export const searchRecords = defineComponent({
  mixins: [selectRows],
  data: () => ({
    /** The rows are not all that there are. */
    isNarrowed: false,
    stopWaiting: undefined as (() => void) | undefined,
  }),
  computed: {
    sortOptions(): SortOption[] {
      return sortOptionsOf(this.formInfo?.formDefinition ?? { formElements: [] })
    },
    filters(): SearchField[] {
      return filtersOf(this.formInfo?.searchDef ?? [])
    },
    scans(): ListFunction | undefined {
      return this.vMode === 'PDA' ? toListFunction(this.pda.pdaQueryFunction) : undefined
    },
  },
  watch: {
    current() {
      this.isNarrowed = Boolean(this.filterText)
    },
  },
  onLoad() {
    this.$page.on(bus, 'scanContent', (code: string) => {
      if (!this.$page.isTop || !this.scans) return
      this.searchText = code
      void this.search()
    })
  },
  methods: {
    async search() {
      this.stopWaiting?.()
      const code = this.searchText.trim()
      if (this.scans?.actionName === 'New' && code) {
        const un = this.pda.pdaQueryUniqueName ?? ''
        return this.create({ extElements: [{ un, sv: code, rv: code, forPda: true }] })
      }
      this.isNarrowed = Boolean(code || this.conditions.text || this.filterText)
      const isListed = await this.list.search()
      if (isListed && this.scans && code) this.openScanned()
    },
    /** A code that belongs to one record opens it; the list is then ready for the next code. */
    openScanned() {
      const [row, ...others] = this.list.rows
      if (!row || others.length || !this.scans) return
      if (this.scans.actionName === 'Show') void this.view(this.scans, row)
      else if (this.scans.actionName === 'Update') this.edit(this.scans, row)
      this.searchText = ''
      void this.search()
    },
    /** Searches while the user types; a scanner types whole codes and ends them with the search key. */
    type(text: string) {
      this.searchText = text
      this.stopWaiting?.()
      if (!this.scans || !text) this.stopWaiting = this.$page.after(text ? 250 : 0, this.search)
    },
    searchByKey() {
      hideKeyboard()
      this.conditions.drop()
      void this.search()
    },
    filter(text: string) {
      this.filterText = text
      void this.search()
    },
    sort({ un, asc = true }: SortOption) {
      this.sortFiled = un ? [{ un, asc }] : null
      void this.search()
    },
    openAdvancedSearch() {
      void this.conditions.ask(this.formInfo?.searchDef ?? [], () => {
        this.searchText = ''
        void this.search()
      })
    },
  },
})
