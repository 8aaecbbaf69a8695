import { defineComponent, markRaw } from 'vue'
import type BForm from '@/components/kolt-form/b-form/b-form.vue'
import type { SavedForm } from '@/components/kolt-form/b-form/form-states'
import type { RecordForm } from '@/components/kolt-form/b-form/record-form'
import { parseSubmitResult } from '@/components/kolt-form/formUtils'
import type { FormDataRecord } from '@/components/kolt-form/types'
import { pageOf } from '@/components/kolt-paging/paged-list'
import { listedRowVersions } from '@/components/records/list-row'
import { background, noErrorToast } from '@/http/endpoints'
import { ApiError, isRecordDeleted, serverMessageOf } from '@/http/envelope'
import type { ListReply, RecordLoadReply, RecordSaveReply } from '@/http/groups/form'
import { bus } from '@/shell/events'
import { showToast, toast } from '@/shell/notices'
import { dataLockMixin } from '@/static/mixins/dataLockMixin'
import { afterSave } from '@/utils/after-save'
import { trackChanges, type Changes } from '@/recovery/track-changes'
import { persistInput } from '@/recovery/persist-input'
import { submitOnce } from '@/submit/submit-once'
import { RecordSaver, undefinedIfDeleted, type SaveTarget } from '@/components/kolt-form/record-saver'
import { commands, openRecordMixin } from './record'
import type { SentRecord } from '@/components/kolt-form/sent-record'

/** Saves the input, then opens the next page of the function. */
export const saveRecordMixin = defineComponent({
  mixins: [openRecordMixin, dataLockMixin],
  data: () => ({
    /** The input is being checked or saved. */
    saving: false,
    /** The fields are locked while their values are submitted. */
    isSubmitting: false,
    /** The record is saved, and nothing more can be done here. */
    isSaved: false,
    /** The page only shows a message before it closes. */
    isClosing: false,
    /** A code scanned while the record was being saved. */
    nextCode: '',
    /** Another user has deleted the record: the input can only be copied. */
    isDeleted: false,
    saver: undefined as RecordSaver | undefined,
    changes: undefined as Changes | undefined,
  }),
  onLoad() {
    this.$page.on(bus, 'scanContent', this.handleScannedCode)
    this.$page.unsaved.add(() => !this.saving && Boolean(this.changes?.isDirty()))
  },
  methods: {
    /** A code scanned after a tap on 保存 belongs to the next record. */
    handleScannedCode(code: string) {
      // A page that reloads after its save stays open, so the list would not take the code.
      const isNext = (this.saving && !this.isFetching) || this.isClosing
      if (isNext && !this.nextCode) {
        this.nextCode = code
        if (this.isClosing) this.$page.opener.emit('scanned', code)
      } else if (!isNext || code !== this.nextCode) {
        this.startTracking()
        const isHandled = !this.$page.isTop || this.vMode !== 'PDA' || this.form()?.visibleWhileScanning.value
        if (!isHandled) toast(`这里没有开始扫码，${code}没有录入`)
      }
    },
    /** Undefined until the form is ready. */
    form(): RecordForm {
      return (this.$refs.form as InstanceType<typeof BForm> | undefined)?.form as RecordForm
    },
    /** Called when a form with stored values is ready. */
    prepareEditing() {
      Object.assign(this, { isSaved: false, isDeleted: false, saver: markRaw(new RecordSaver(this.createSaveTarget())) })
      persistInput(this.$page, () => this.form().view.states.toSavedForm(), this.restoreInput)
      this.form().view.states.restoreAfterReload(this.restoreInput)
    },
    restoreInput(left: SavedForm) {
      this.form().view.states.restoreInput(left, this.startTracking)
    },
    reloadIfRedefined(): Promise<void> {
      return this.form().view.states.reloadIfRedefined(async () => {
        const { bizId, functionId } = this.extParam
        const functionRequest = this.$d.api.form.getFormFunctionData({}, [bizId, functionId], background)
        const [functionData, answer] = await Promise.all([functionRequest, this.fetchRecord(this.functionData!, background)])
        // An open row or picker belongs to the current form.
        await this.$page.untilIdle()
        if (this.isEdit !== 'New' && !answer.formData) return
        const show = () => {
          this.keepForm = true
          this.applyRecord(functionData, { ...answer, inPageAlert: undefined })
        }
        return { functionData, formDefinition: answer.formDefinition, show }
      })
    },
    /** Values from before the first touch aren't user input. */
    startTracking() {
      if (!this.form() || this.isEdit === 'Show' || this.isSaved || this.changes) return
      this.changes = markRaw(trackChanges(() => this.form()?.getFormData()))
      // A position that the form is still locating isn't user input either.
      if (this.form()?.isLocatingMap())
        this.$watch(() => this.form()?.isLocatingMap(), this.ignoreFoundPlace, { flush: 'sync', once: true })
    },
    /** The form is about to write the located position. */
    ignoreFoundPlace() {
      const { changes } = this
      if (changes && !changes.isDirty()) void this.$nextTick(() => changes.markSaved())
    },

    createSaveTarget(): SaveTarget {
      const { extParam, isEdit, params } = this
      const { bizId, functionId } = extParam
      const { form } = this.$d.api
      const kind = `record ${this.vCurrentUnit.uniqueCode} ${bizId} ${functionId}`
      const save: SaveTarget['save'] = (record, proceed) => {
        const rowVersions = this.form().remoteChanges.rowVersions ?? listedRowVersions(params, record.version)
        const isUpdate = isEdit === 'Update'
        const payment = record.hasQfPaymentPlugin && { qf_bizId: bizId, ...(!isUpdate && { qf_serviceId: params.serviceId }) }
        const parameters = {
          acture: isUpdate ? 'dataUpdateFunctionSaveFormData' : 'dataCreateFunctionSaveFormData',
          ...(isUpdate && { subFormRowNoVersionMap: JSON.stringify(rowVersions) }),
          proceed,
          formData: JSON.stringify(record),
          bizId,
          functionId,
          ...payment,
        }
        return form.saveForm<RecordSaveReply>(parameters, [bizId, functionId], noErrorToast)
      }
      if (isEdit === 'Update') return { kind, save, fetch: this.readStored, mergeStored: this.takeStored }
      const { listFunctionId } = params
      if (!listFunctionId) return { kind, save, page: this.$page }
      const query = { acture: 'getFormDataList', pageNum: 1, pageSize: 30 }
      const list = async () =>
        pageOf(await form.getFormData<ListReply>(query, [bizId, listFunctionId], background)).rows as unknown as FormDataRecord[]
      return { kind, save, list, where: '数据列表', page: this.$page }
    },

    /** The record as it is now; undefined if it was deleted. */
    async readStored(): Promise<FormDataRecord | undefined> {
      const { bizId, functionId, dataId, isEdit } = this.extParam
      const query = { acture: commands[isEdit], dataId, functionId }
      return (
        (await undefinedIfDeleted(this.$d.api.form.getFormData<RecordLoadReply>(query, [bizId, functionId], background)))?.formData ??
        undefined
      )
    },
    async takeStored(earlier: SentRecord, stored: FormDataRecord): Promise<SentRecord | undefined> {
      this.form().remoteChanges.mergeStored(earlier, stored)
      return (await this.form().check()) ? this.collectRecord() : undefined
    },
    collectRecord(): SentRecord {
      const form = this.form()
      return { record: form.getFormData(this.isEdit !== 'New'), rows: form.sentRows(), fixed: form.fixedKeys() }
    },
    handleDeletion() {
      this.isDeleted = true
      this.$page.opener.emit('refresh')
    },

    /** `proceed`: the user has confirmed the server's warnings. */
    async save(proceed = false) {
      if (this.saving || this.isSaved || this.isDeleted) return
      this.saving = true
      let reply: RecordSaveReply | undefined
      // `saver` handles lost responses.
      await submitOnce(this.$page, async () => (reply = await this.submitRecord(proceed)), { idempotent: true })
      if (!reply || (await this.handleSaved(reply))) this.saving = false
    },
    async submitRecord(proceed: boolean): Promise<RecordSaveReply | undefined> {
      await this.$nextTick()
      if (!(await this.form().check())) return void this.$page.showAgain()
      const sent = this.collectRecord()
      this.isSubmitting = true
      try {
        const reply = await this.saver!.send(sent, proceed)
        if (!reply) this.$page.showAgain()
        return reply
      } catch (failure) {
        if (!(failure instanceof ApiError) || failure.isReported || failure.response.code === undefined) throw failure
        this.$page.showAgain()
        await this.handleRefusal(failure, sent)
      } finally {
        this.isSubmitting = false
      }
    },
    async handleRefusal({ response }: ApiError, { record }: SentRecord) {
      const { frame } = this.$page
      let warning = ''
      let refusal = ''
      parseSubmitResult(response, { onConfirm: (text) => (warning = text), onError: (text) => (refusal = text) })
      if (isRecordDeleted(refusal)) return this.form().remoteChanges.reportDeleted()
      if (refusal) {
        frame?.toastError(refusal)
        // Locks the page: a row that is opened now, or a photo still uploading, would be lost with the form.
        this.isFetching = true
        const renewed = this.reloadIfRedefined().catch(() => {})
        return void renewed.then(() => (this.isFetching = false))
      }
      const newer = await this.saver!.newerThan(record).catch((failure): undefined => {
        // Without a response there may be a newer version, which the user's totals must not overwrite.
        if (!serverMessageOf(failure)) throw failure
      })
      const confirm = () => {
        if (newer) this.form().remoteChanges.merge(newer)
        // The server checks the merged record again, with its other warnings.
        void this.save(!newer)
      }
      // Otherwise 继续 would seem to have had no effect.
      const newerHint = newer && this.form().remoteChanges.rowVersions && '刚才又有其他人保存了新的修改'
      const content = [newerHint, warning, newer && this.form().remoteChanges.describeConflicts(newer)].filter(Boolean).join('\n')
      frame?.showConfirm({ content, confirmText: '继续', cancelText: '暂不提交', confirm })
    },

    /** `false`: the save button stays busy until the page closes. */
    async handleSaved(reply: RecordSaveReply): Promise<boolean> {
      const { extParam, router } = this
      this.stopLock()
      this.changes = undefined
      this.isSaved = true
      const dataId = reply.formData?.[0]?.id ?? extParam.dataId
      this.$page.opener.emit('saved', dataId)
      // After a browser reload, the opener no longer listens.
      if (!this.$page.opener.hasListener) bus.emit('recordsChanged')
      const close = () => this.$page.leave()
      const next = this.$page.isTop && (await afterSave(this, [extParam.bizId, extParam.functionId], dataId, reply, router))
      if (next && this.nextCode) this.$page.opener.emit('scanned', this.nextCode)
      if (next && next.address && (await this.$pages.redirect(next.address, next.query).catch(() => undefined))) {
        // The page of the next step doesn't report this save.
        if (!next.query) showToast({ title: '数据保存成功', type: 'success' })
        return false
      }
      // If the user has left the page, no next page opens.
      if (!next || !this.$page.isTop) {
        showToast({ title: reply.outPageAlert || '数据保存成功', type: 'success', callback: close })
        return false
      }
      const msg = next.address ? '数据已保存，下一步没有打开' : next.msg
      if (msg) toast(msg)
      else if (router.pageSaveType === 'REFRESH' && !this.params.extElements && !this.nextCode) {
        toast('数据保存成功')
        // Without its new version it could not be saved again.
        if (!(await this.reload())) Object.assign(this, { state: 'failed', invalidMsg: '数据已保存，但没有重新加载成功' })
      } else {
        // Even with "REFRESH" after a scan: the list creates the record for the next code.
        this.isClosing = true
        showToast({ title: '数据保存成功', type: 'success', duration: 1000, callback: close })
      }
      return true
    },
  },
})
