import { defineComponent } from 'vue'
import { parseSubmitResult } from '@/components/kolt-form/formUtils'
import { CallError, isTold } from '@/http/envelope'
import type { ListFunction } from './functions'
import { openRecords, type Viewer } from './record-pages'
import type { ListRow } from './rows'

function deletion({ actionName }: ListFunction, rows: ListRow[]) {
  const versions = rows.map(({ subFormRowNoVersion }) => JSON.stringify(subFormRowNoVersion ?? {}))
  if (actionName === 'Delete') return { acture: 'dataDeleteFunctionFormData', dataId: rows[0]!.id, subFormRowNoVersionMap: versions[0] }
  const dataIds = rows.map(({ id }) => id).join()
  return { acture: 'batchDelete', dataIds, subFormRowNoVersionMap: versions.filter((text) => text !== '{}').join() }
}

/** Deletes records once the user has confirmed it, and what the server warns of. */
export const deleteRecords = defineComponent({
  mixins: [openRecords],
  data: () => ({ deleting: false }),
  methods: {
    askToDelete(fn: ListFunction, rows: ListRow[], viewer?: Viewer) {
      const content = rows.length > 1 ? `确认删除选中(${rows.length}条)数据?` : '确认删除选中数据？'
      this.ask({ content, confirm: () => this.delete(fn, rows, viewer) }, false, viewer)
    },
    async delete(fn: ListFunction, rows: ListRow[], viewer?: Viewer, proceed = false) {
      if (this.deleting) return
      this.deleting = true
      const { bizId = '' } = this.option
      try {
        const parameters = { ...deletion(fn, rows), bizId, functionId: fn.id, proceed }
        await this.$d.api.form.saveForm(parameters, [bizId, fn.id], { no500Tips: true })
        this.say('删除成功', viewer)
        this.deleted(rows, viewer)
      } catch (failure) {
        if (!(failure instanceof CallError)) throw failure
        if (!isTold(failure.answer)) this.refused(failure.answer, () => this.delete(fn, rows, viewer, true), viewer)
      } finally {
        this.deleting = false
      }
    },
    refused(answer: CallError['answer'], again: () => void, viewer?: Viewer) {
      parseSubmitResult(answer, {
        onConfirm: (content) => {
          const contentStyle = { whiteSpace: 'pre-line' } as const
          this.ask({ content, confirmText: '继续', cancelText: '暂不提交', confirm: again, contentStyle }, true, viewer)
        },
        onError: (content) => this.ask({ content, showConfirmButton: false }, true, viewer),
      })
    },
    /** A viewer goes on to the row that has moved up, or to the last one. */
    deleted(rows: ListRow[], viewer?: Viewer) {
      const at = this.list.rows.findIndex(({ id }) => id === viewer?.row.id)
      this.list.rows = this.list.rows.filter(({ id }) => !rows.some((gone) => gone.id === id))
      void this.reload()
      if (!viewer) return
      const next = this.list.rows[at] ?? this.list.rows.at(-1)
      if (next) this.showIn(viewer, next)
      else viewer.line.emit('listClose')
    },
  },
})
