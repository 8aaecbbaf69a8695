import { defineComponent } from 'vue'
import { asFormMode, getFuncActionTypeHandlerName, parseJson } from '@/components/kolt-form/formUtils'
import type { ExtParam, FormDataRecord, FormDefinition, FormMode, FunctionRecord } from '@/components/kolt-form/types'
import type { PageRouter, RecordLoadReply } from '@/http/groups/form'
import { CallError, refusalOf } from '@/http/envelope'
import { hideLoading, showLoading } from '@/shell/notices'
import { begin } from '@/utils/begin'
import type { RecordPageParams } from './open'

const commands: Record<FormMode, string> = {
  New: 'dataCreateFunctionShowFormDef',
  Update: 'dataUpdateFunctionShowFormDef',
  Show: 'dataShowFunctionFormDef',
}

/** Opens a record: who may see it, what its function does, its definition and its values. */
export const openRecord = defineComponent({
  data: () => ({
    params: {} as RecordPageParams,
    /** The unit and the access code that every call of the page carries. */
    systemId: '',
    authCode: '',
    state: 'loading' as 'loading' | 'ready' | 'refused' | 'failed',
    invalidMsg: '',
    title: '',
    router: {} as PageRouter,
    functionData: undefined as FunctionRecord | undefined,
    formDefinition: undefined as FormDefinition | undefined,
    runningData: undefined as FormDataRecord | undefined,
    defaultFormData: undefined as FormDataRecord | undefined,
    extParam: { isEdit: 'Show', bizId: '', functionId: '' } as ExtParam,
    /** The record as a document, and whether it lies over the form. */
    pdfStream: '',
    showDocument: false,
    keepForm: false,
    inPageAlert: '',
  }),
  computed: {
    isEdit(): FormMode {
      return this.extParam.isEdit
    },
  },
  methods: {
    /** Shows the record that the opener names; also in place of another one. */
    async openRecord(params: RecordPageParams) {
      const isNewest = begin(this, 'open')
      this.params = params
      this.systemId = params.systemId || params.systemid || this.systemId
      this.authCode = params.authCode ?? ''
      const { bizId = '', functionId = '', fromPage } = params
      if (!bizId || !functionId) return this.refuse('没有权限访问')
      this.state = this.formDefinition ? this.state : 'loading'
      try {
        if (!(await this.mayOpen(bizId, functionId, fromPage))) return isNewest() && this.refuse(fromPage === 'IM' ? '' : '没有权限访问')
        const functionData = await this.$d.api.form.getFormFunctionData<FunctionRecord>({}, [bizId, functionId])
        if (!isNewest()) return
        this.functionData = functionData
        this.router = parseJson<{ pageRouter?: PageRouter }>(functionData.config, {}).pageRouter ?? {}
        this.title = this.router.title ?? ''
        this.extParam = {
          isEdit: asFormMode(getFuncActionTypeHandlerName(functionData.handlerName)),
          bizId,
          functionId,
          dataId: params.dataId,
          functionResourceId: functionData.resourceId,
          systemid: this.systemId || undefined,
          serviceId: params.serviceId,
          fromPage,
          isCopy: Boolean(params.copyFuncId),
          penetrateElementsMap: params.penetrateElementsMap,
          refreshNum: this.extParam.refreshNum,
        }
        await this.loadRecord()
      } catch (failure) {
        if (isNewest()) Object.assign(this, { state: 'failed', invalidMsg: refusalOf(failure) })
      }
    },
    async mayOpen(bizId: string, functionId: string, fromPage?: string): Promise<boolean> {
      if (fromPage === 'IM') {
        return (await this.$d.api.form.purviewCheckOne<boolean>({ functionId, systemid: this.systemId || undefined }, [bizId])) === true
      }
      try {
        await this.$d.api.org.authinfo({ systemid: 'raruzovezer' }, [], { no500Tips: true, notLogin: true })
        return true
      } catch (failure) {
        // Only an answer refuses; without one nobody knows.
        if (failure instanceof CallError && failure.answer.code !== undefined) return false
        throw failure
      }
    },
    refuse(reason: string) {
      this.invalidMsg = reason
      this.state = 'refused'
    },

    /** Fetches the stored values and tells whether they came; `text` says that it happens again. */
    async loadRecord(text = '获取数据'): Promise<boolean> {
      const isNewest = begin(this, 'record')
      const { params, extParam, isEdit } = this
      const isShared = params.fromPage === 'shared'
      if (isShared || (isEdit === 'Show' && !this.authCode)) this.authCode = __SETTINGS__.sharedAuthCode
      const copies = params.copyDataId !== undefined
      if (this.state === 'ready') showLoading(text)
      try {
        const answer = await this.$d.api.form.getFormData<RecordLoadReply>(
          {
            acture: copies ? 'copyData' : commands[isEdit],
            dataId: extParam.dataId,
            functionId: extParam.functionId,
            nonceStr: params.nonceStr,
            copyDataId: params.copyDataId,
          },
          [extParam.bizId, copies ? params.copyFuncId : extParam.functionId],
          { no500Tips: true, noNeedShowLoading: true },
        )
        if (isNewest()) this.takeRecord(answer, isShared)
        return true
      } catch (failure) {
        if (isNewest()) this.loadFailed(failure, isShared)
        return false
      } finally {
        hideLoading()
      }
    },
    takeRecord(answer: RecordLoadReply, isShared: boolean) {
      if (this.isEdit !== 'New' && !answer.formData) {
        this.$page.opener.emit('refresh')
        return this.refuse('数据不存在')
      }
      if (answer.pdfStream && !this.keepForm) {
        this.pdfStream = answer.pdfStream
        this.showDocument = true
      }
      this.keepForm = false
      this.inPageAlert = answer.inPageAlert ?? ''
      this.formDefinition = answer.formDefinition
      this.defaultFormData = answer.defaultFormData
      this.runningData = answer.formData ?? undefined
      this.title ||= answer.formDefinition.showName
      this.extParam = {
        ...this.extParam,
        formId: this.extParam.formId || answer.formData?.formId,
        refreshNum: (this.extParam.refreshNum ?? 0) + 1,
        ...(isShared && { isEdit: 'Show', realIsEdit: this.isEdit }),
      }
      this.state = 'ready'
      if (this.extParam.dataId) this.$page.opener.emit('shows', this.extParam.dataId)
    },
    loadFailed(failure: unknown, isShared: boolean) {
      const answer = failure instanceof CallError ? failure.answer : {}
      if (answer.code === undefined) {
        // Without an answer the record may be there: the page offers to ask again.
        if (this.state !== 'ready') this.state = 'failed'
      } else if (isShared) this.refuse(answer.msg ?? '')
      else {
        this.$page.opener.emit('refresh')
        this.$page.frame?.toast({ title: answer.msg, callback: () => this.$page.leave() })
      }
    },
    /** Between the document and the form; the form then shows current values. */
    switchDocument() {
      this.showDocument = !this.showDocument
      if (this.showDocument) return
      this.keepForm = true
      void this.loadRecord('正在重新获取数据')
    },
  },
})
