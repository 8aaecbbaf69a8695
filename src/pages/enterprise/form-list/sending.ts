import { defineComponent } from 'vue'
import { parseSubmitResult } from '@/components/kolt-form/formUtils'
import { CallError } from '@/http/envelope'
import type { ListFunction } from './functions'
import { openRecords, type Viewer } from './record-pages'

/** Lets the server change records, one thing at a time. The user confirms what it warns of. */
export const sendChanges = defineComponent({
  mixins: [openRecords],
  data: () => ({ sending: false }),
  methods: {
    async send<Reply>(
      fn: ListFunction,
      collect: () => object | Promise<object>,
      done: (reply: Reply) => unknown,
      viewer?: Viewer,
      proceed = false,
    ): Promise<void> {
      if (this.sending) return
      this.sending = true
      const { bizId = '' } = this.option
      let parameters = {}
      try {
        parameters = await collect()
        const path = [bizId, fn.id]
        const all = { ...parameters, bizId, functionId: fn.id, proceed }
        const reply = await this.$d.api.form.saveForm<Reply>(all, path, { no500Tips: true })
        await done(reply)
      } catch (failure) {
        if (!(failure instanceof CallError)) throw failure
        if (failure.told) return
        parseSubmitResult(failure.answer, {
          onConfirm: (content) => {
            const confirm = () => this.send(fn, () => parameters, done, viewer, true)
            const contentStyle = { whiteSpace: 'pre-line' } as const
            this.ask({ content, confirmText: '继续', cancelText: '暂不提交', confirm, contentStyle }, true, viewer)
          },
          onError: (content) => this.ask({ content, showConfirmButton: false }, true, viewer),
        })
      } finally {
        this.sending = false
      }
    },
  },
})
