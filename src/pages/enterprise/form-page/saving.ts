import { defineComponent } from 'vue'
import type BForm from '@/components/kolt-form/b-form/b-form.vue'
import { parseSubmitResult } from '@/components/kolt-form/formUtils'
import { CallError } from '@/http/envelope'
import type { RecordSaveReply } from '@/http/groups/form'
import { dataLockMixin } from '@/static/mixins/dataLockMixin'
import { afterSave } from '@/utils/after-save'
import { openRecord } from './record'

/** Sends what the user has entered, and goes where the function leads after it. */
export const saveRecord = defineComponent({
  mixins: [openRecord, dataLockMixin],
  data: () => ({
    /** A save is being checked or under way. */
    saving: false,
  }),
  methods: {
    form(): InstanceType<typeof BForm> {
      return this.$refs.form as InstanceType<typeof BForm>
    },
    /** `proceed`: the user has read the server's warnings. */
    async save(proceed = false) {
      if (this.saving) return
      this.saving = true
      let end: 'left' | void = undefined
      try {
        end = await this.send(proceed).catch((failure) => this.saveFailed(failure))
      } finally {
        if (end !== 'left') this.saving = false
      }
    },
    async send(proceed: boolean): Promise<'left' | void> {
      await this.$nextTick()
      if (!(await this.form().check())) return
      const { extParam, isEdit, params } = this
      const record = this.form().getFormData(isEdit !== 'New')
      const isUpdate = isEdit === 'Update'
      const answer = await this.$d.api.form.saveForm<RecordSaveReply>(
        {
          acture: isUpdate ? 'dataUpdateFunctionSaveFormData' : 'dataCreateFunctionSaveFormData',
          ...(isUpdate && { subFormRowNoVersionMap: JSON.stringify(params.subFormRowNoVersion ?? {}) }),
          proceed,
          formData: JSON.stringify(record),
          bizId: extParam.bizId,
          functionId: extParam.functionId,
          ...(record.hasQfPaymentPlugin && { qf_bizId: extParam.bizId, ...(!isUpdate && { qf_serviceId: params.serviceId }) }),
        },
        [extParam.bizId, extParam.functionId],
        { no500Tips: true },
      )
      this.stopLock()
      return this.saved(answer)
    },
    async saved(reply: RecordSaveReply): Promise<'left' | void> {
      const { extParam, router } = this
      const dataId = reply.formData?.[0]?.id ?? extParam.dataId
      const next = await afterSave(this, [extParam.bizId, extParam.functionId], dataId, reply, router)
      this.$page.opener.emit('saved', dataId)
      if (next.address && (await this.$pages.redirect(next.address, next.query).catch(() => undefined))) return 'left'
      const msg = next.address ? '数据已保存，下一步没有打开' : next.msg
      if (msg) {
        this.$page.frame?.toast({ title: msg, callback: () => this.$page.leave() })
        return 'left'
      }
      if (router.pageSaveType === 'REFRESH') {
        this.$page.frame?.toast('数据保存成功')
        // What stands in the form is stored; without its new version it could not be saved again.
        if (!(await this.reload())) Object.assign(this, { state: 'failed', invalidMsg: '数据已保存，但没有重新加载成功' })
        return
      }
      this.$page.frame?.toast({ title: '数据保存成功', type: 'success', duration: 1000, callback: () => this.$page.leave() })
      return 'left'
    },
    saveFailed(failure: unknown): 'left' | void {
      const frame = this.$page.frame
      if (!(failure instanceof CallError)) throw failure
      if (failure.told) return
      let left: 'left' | undefined
      parseSubmitResult(failure.answer, {
        onConfirm: (content) =>
          frame?.showConfirm({
            content,
            confirmText: '继续',
            cancelText: '暂不提交',
            confirm: () => this.save(true),
            contentStyle: { whiteSpace: 'pre-line' },
          }),
        onError: (text) => {
          if (!text.includes('数据不存在')) return frame?.toastError(text)
          this.$page.opener.emit('refresh')
          frame?.toast({ title: text, callback: () => this.$page.leave() })
          left = 'left'
        },
      })
      return left
    },
  },
})
