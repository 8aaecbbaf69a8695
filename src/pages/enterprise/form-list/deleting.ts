import { defineComponent } from 'vue'
import type { ListRow } from '@/components/records/list-row'
import type { ListFunction } from './functions'
import type { Viewer } from './record-pages'
import { updateRecords } from './updating'

function deletion({ actionName }: ListFunction, rows: ListRow[]) {
  const versions = rows.map(({ subFormRowNoVersion }) => JSON.stringify(subFormRowNoVersion ?? {}))
  if (actionName === 'Delete') return { acture: 'dataDeleteFunctionFormData', dataId: rows[0]!.id, subFormRowNoVersionMap: versions[0] }
  const dataIds = rows.map(({ id }) => id).join()
  return { acture: 'batchDelete', dataIds, subFormRowNoVersionMap: versions.filter((text) => text !== '{}').join() }
}

/** Deletes records once the user has confirmed it. */
export const deleteRecords = defineComponent({
  mixins: [updateRecords],
  methods: {
    askToDelete(fn: ListFunction, rows: ListRow[], viewer?: Viewer) {
      const content = rows.length > 1 ? `确认删除选中(${rows.length}条)数据?` : '确认删除选中数据？'
      const done = () => {
        this.say({ title: '删除成功', type: 'success' }, viewer)
        this.deleted(rows, viewer)
      }
      this.ask({ content, confirm: () => this.send(fn, () => deletion(fn, rows), done, viewer) }, false, viewer)
    },
    /** A viewer goes on to the row that has moved up, or to the last one. */
    deleted(rows: ListRow[], viewer?: Viewer) {
      const at = this.list.rows.findIndex(({ id }) => id === viewer?.row.id)
      this.list.rows = this.list.rows.filter(({ id }) => !rows.some((gone) => gone.id === id))
      void this.reload()
      // By now he may read another record.
      if (!viewer || !rows.some(({ id }) => id === viewer.row.id)) return
      const next = this.list.rows[at] ?? this.list.rows.at(-1)
      if (next) this.showIn(viewer, next)
      else viewer.line.emit('listClose')
    },
  },
})
