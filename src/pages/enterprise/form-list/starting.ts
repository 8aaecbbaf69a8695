import { defineComponent } from 'vue'
import type { ListRow } from '@/components/records/list-row'
import { actOnRecords } from './acting'
import { toListFunction, type ListFunction } from './functions'

/** What a list does by itself, once: a new record, or the next step with the record for which it was opened. */
export const startByItself = defineComponent({
  mixins: [actOnRecords],
  data: () => ({ started: false }),
  computed: {
    /** Shows records where no button was tapped. */
    shows(): ListFunction | undefined {
      return this.buttons.find(({ actionObj }) => actionObj.actionName === 'Show')?.actionObj
    },
    /** The next step; a tap on a card runs it, and the list offers nothing else. */
    nextStep(): ListFunction | undefined {
      return toListFunction(this.heldOnMenu.find(({ id }) => id === this.option.executeFuncId))
    },
  },
  watch: {
    formInfo(definition?: object) {
      if (!definition || this.started || !this.createsAtOnce()) return
      this.started = true
      this.create()
    },
    'list.rows'([row, ...others]: ListRow[]) {
      if (!this.nextStep || this.started || !row || others.length) return
      this.started = true
      this.tapCard(row)
    },
  },
  methods: {
    createsAtOnce(): boolean {
      const { openCreateWindow = 'false', fromPage } = this.option
      const onlyCreates = fromPage === 'outer_chain' && !this.searchesFirst && !this.buttons.length
      return onlyCreates || !['', 'false'].includes(openCreateWindow)
    },
    tapCard(row: ListRow) {
      const fn = this.nextStep ?? this.shows
      if (fn?.actionName === 'Show') void this.view(fn, row)
      // Nothing is changed before the user has seen it.
      else if (fn?.actionName === 'Update') this.edit(fn, row)
      else if (fn?.actionName === 'New') this.create()
    },
  },
})
