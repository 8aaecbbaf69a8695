import { defineComponent } from 'vue'
import { parseJson } from '@/components/kolt-form/formUtils'
import type { ListRow } from '@/components/records/list-row'
import { begin } from '@/utils/begin'
import { hear } from '../form-page/open'
import { deleteRecords } from './deleting'
import { isClosedFor, type ListButton, type ListFunction } from './functions'
import type { Viewer } from './record-pages'

/** Runs the buttons of the list, also for the record page that shows one of its rows. */
export const actOnRecords = defineComponent({
  mixins: [deleteRecords],
  methods: {
    operate(button: ListButton, row: ListRow, viewer?: Viewer) {
      const { actionObj: fn, title } = button
      if (isClosedFor(button, row)) return this.say(`数据已锁定，「${title}」不可使用`, viewer)
      if (fn.actionName === 'Show') void this.view(fn, row)
      else if (fn.actionName === 'Update') this.update(fn, row, viewer)
      else if (fn.actionName === 'copy') this.create({ copyDataId: row.id, copyFuncId: fn.id }, viewer)
      else if (fn.actionName === 'Delete') this.askToDelete(fn, [row], viewer)
      else this.startAffair(fn, row)
    },
    startAffair(fn: ListFunction, { id }: ListRow) {
      this.isStale = true
      void this.$pages.open('/pages/enterprise/affair/manage', {
        state: 1,
        beFrom: 'form',
        bizId: this.option.bizId,
        functionId: parseJson<{ createFunctionId?: string }>(fn.config, {}).createFunctionId,
        level: 1,
        formDataId: id,
        systemid: this.systemId || undefined,
        dataLock: true,
        dataId: id,
      })
    },

    async view(fn: ListFunction, row: ListRow) {
      const line = await this.openRecord(this.viewParams(fn, row))
      if (!line) return
      const viewer: Viewer = { line, fn, row, at: this.list.rows.indexOf(row) }
      hear(line, {
        shows: (id) => (this.lastId = id),
        newItem: () => this.create({}, viewer),
        // Another row may be on its way to the viewer.
        operate: ({ button, dataId }: { button: ListButton; dataId: string }) =>
          dataId === viewer.row.id && this.operate(button, viewer.row, viewer),
        nextData: () => this.step(viewer, 1),
        upData: () => this.step(viewer, -1),
      })
    },
    async step(viewer: Viewer, by: 1 | -1) {
      const isNewest = begin(this, 'step')
      const next = () => {
        const at = this.list.rows.findIndex(({ id }) => id === viewer.row.id)
        // A row that the search does not find any more has left its place to the next one.
        return this.list.rows[at < 0 && by > 0 ? viewer.at : (at < 0 ? viewer.at : at) + by]
      }
      const stay = (why: string) => {
        this.say(why, viewer)
        viewer.line.emit('listStays')
      }
      // Records may have come in before the first one.
      const isLoaded = next() || (by < 0 ? await this.list.renew() : !this.list.hasNext || (await this.list.more()))
      if (!isNewest()) return
      const row = next()
      if (row) this.showIn(viewer, row)
      else stay(isLoaded ? (by > 0 ? '这是最后一条' : '这是第一条') : '没有加载成功，请重试')
    },
  },
})
