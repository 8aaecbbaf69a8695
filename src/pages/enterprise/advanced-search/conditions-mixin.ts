import { defineComponent } from 'vue'
import type { SearchField } from '@/http/groups/form'
import type { AdvancedSearchResult, AdvancedSearchRow } from './rows'

/** The conditions that the user sets for a list on a page of their own. */
export const advancedConditions = defineComponent({
  data: () => ({
    advancedSearchText: '',
    defaultAdvancedSearchList: [] as AdvancedSearchRow[],
    advancedSearchConfirmed: false,
  }),
  methods: {
    dropAdvancedSearch() {
      this.advancedSearchText = ''
      this.defaultAdvancedSearchList = []
    },
    /** `confirmed` runs whenever the user has set them. */
    async askConditions(data: SearchField[], confirmed: () => void) {
      const page = await this.$pages.open('/pages/enterprise/advanced-search/advanced-search')
      page.emit('acceptDataFromOpenerPage', {
        data,
        defaultList: this.defaultAdvancedSearchList,
        showDefaultParam: !this.advancedSearchConfirmed,
      })
      page.on('getAdvancedSearch', ({ list, data: text }: AdvancedSearchResult) => {
        Object.assign(this, { defaultAdvancedSearchList: list, advancedSearchText: text, advancedSearchConfirmed: true })
        confirmed()
      })
    },
  },
})
