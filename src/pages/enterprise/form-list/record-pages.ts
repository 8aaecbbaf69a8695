import { defineComponent } from 'vue'
import type { ListRow } from '@/components/records/list-row'
import type { Line } from '@/shell/events'
import type { ConfirmOptions, ToastOptions } from '@/shell/frame'
import { openRecord, type RecordPageParams } from '../form-page/open'
import { isClosedFor, placeButtons, type ListFunction } from './functions'
import { openList } from './opening'

/** A record page above the list that shows one of its rows. */
export interface Viewer {
  line: Line
  /** The function that shows records here. */
  fn: ListFunction
  row: ListRow
  /** Where the row stood when it was last seen in the list. */
  at: number
}

/** Opens records of the list, and speaks to the user through the record page that lies above it. */
export const openRecords = defineComponent({
  mixins: [openList],
  data: () => ({
    /** The rows may be older than what is stored. */
    isStale: false,
    /** The record that the user has seen or saved last, and looks for in the list. */
    lastId: '',
  }),
  computed: {
    placed(): ReturnType<typeof placeButtons> {
      return placeButtons(this.buttons, { isTile: this.isTile, isPda: this.vMode === 'PDA' })
    },
  },
  onShow() {
    if (this.isStale) void this.reload()
  },
  methods: {
    async reload() {
      this.isStale = false
      this.isStale = !(await this.list.renew())
    },

    say(what: string | ToastOptions, viewer?: Viewer) {
      if (viewer) viewer.line.emit('listTotast', what)
      else this.$page.frame?.toast(what)
    },
    ask(options: ConfirmOptions, delayed: boolean, viewer?: Viewer) {
      if (viewer) viewer.line.emit('listConfirm', [options, delayed])
      else this.$page.frame?.showConfirm(options, delayed)
    },

    recordParams(fn: ListFunction, row?: ListRow): RecordPageParams {
      const { bizId, serviceId, fromPage } = this.option
      return {
        bizId,
        functionId: fn.id,
        dataId: row?.id,
        fromPage: fromPage === 'outer_chain' ? fromPage : 'list',
        systemId: this.systemId,
        serviceId,
        authCode: row?.authCode,
        listFunctionId: this.myFunctions.List?.id,
      }
    },
    /** `viewer` asked for it and shows its record anew after a save. */
    openRecord(params: RecordPageParams, viewer?: Viewer): Promise<Line | undefined> {
      return openRecord(params, { refresh: () => this.reload(), saved: (id) => this.saved(id, viewer) })
    },
    async saved(id?: string, viewer?: Viewer) {
      this.lastId = id || this.lastId
      await this.reload()
      if (viewer) this.showIn(viewer, this.list.rows.find((row) => row.id === viewer.row.id) ?? viewer.row)
    },
    /** `extra`: the first values of the record, or the one that it is copied from. */
    create(extra: Pick<RecordPageParams, 'extElements' | 'copyDataId' | 'copyFuncId'> = {}, viewer?: Viewer) {
      const { New } = this.myFunctions
      if (New) void this.openRecord({ ...this.recordParams(New), ...extra }, viewer)
    },

    /** A record to read, with what the list lets the user do with it. */
    viewParams(fn: ListFunction, row: ListRow): RecordPageParams {
      const { New } = this.myFunctions
      const { showBtns, popMenuList } = this.placed
      const offered = [...showBtns, ...popMenuList].filter((button) => button.actionObj.actionName !== 'Show' && !isClosedFor(button, row))
      return {
        ...this.recordParams(fn, row),
        penetrateElementsMap: this.penetrateElementsMap,
        viewButton: {
          showBtns: offered,
          canNew: Boolean(New),
          newName: New?.showName,
          isPenetrate: Boolean(this.option.executeFuncId),
          isFormList: true,
        },
      }
    },
    /** Shows a row in place of the one that the viewer shows. */
    showIn(viewer: Viewer, row: ListRow) {
      Object.assign(viewer, { row, at: this.list.rows.findIndex(({ id }) => id === row.id) })
      this.lastId = row.id
      viewer.line.emit('listToView', this.viewParams(viewer.fn, row))
    },
  },
})
