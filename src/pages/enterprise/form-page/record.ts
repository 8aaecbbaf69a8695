import { defineComponent } from 'vue'
import { asFormMode, getFuncActionTypeHandlerName, parseJson } from '@/components/kolt-form/formUtils'
import type { ExtParam, FormDataRecord, FormDefinition, FormMode, FunctionRecord } from '@/components/kolt-form/types'
import type { PageRouter, RecordLoadReply } from '@/http/groups/form'
import { platformSystemid } from '@/http/common'
import { quiet } from '@/http/endpoints'
import { ApiError, isExpired, serverMessageOf } from '@/http/envelope'
import { showToast } from '@/shell/notices'
import type { Query } from '@/shell/routes'
import { trackLatest } from '@/utils/track-latest'
import { requireLogin } from '@/utils/link-login'
import type { RecordPageParams } from './open'

const modeOf = ({ handlerName }: FunctionRecord) => asFormMode(getFuncActionTypeHandlerName(handlerName))
export const commands: Record<FormMode, string> = {
  New: 'dataCreateFunctionShowFormDef',
  Update: 'dataUpdateFunctionShowFormDef',
  Show: 'dataShowFunctionFormDef',
}

/** Opened by a link from another platform, or to a shared record. */
const isLinked = ({ fromPage }: Query) => fromPage === 'outer_chain' || fromPage === 'shared'

/** Loads a record with its function and definition, if the user may see it. */
export const openRecordMixin = defineComponent({
  data: () => ({
    params: {} as RecordPageParams,
    /** The enterprise and the access code for all requests of the page. */
    systemId: '',
    authCode: '',
    state: 'loading' as 'loading' | 'ready' | 'refused' | 'failed',
    /** A record is loading: another one, or the current one again. */
    isFetching: false,
    invalidMsg: '',
    title: '',
    router: {} as PageRouter,
    functionData: undefined as FunctionRecord | undefined,
    formDefinition: undefined as FormDefinition | undefined,
    runningData: undefined as FormDataRecord | undefined,
    defaultFormData: undefined as FormDataRecord | undefined,
    extParam: { isEdit: 'Show', bizId: '', functionId: '' } as ExtParam,
    /** The record as a document, and whether the document covers the form. */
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
    /** Shows the record that the opener names. The previous one stays on the screen until it is loaded. */
    openRecord(params: RecordPageParams): Promise<boolean> {
      this.params = params
      this.systemId = params.systemId || params.systemid || this.systemId
      this.authCode = params.authCode ?? ''
      this.$page.access = { systemid: this.systemId, authCode: this.authCode }
      return this.load()
    },
    /** Loads the current record again. */
    reload(): Promise<boolean> {
      return this.load(this.isFetching ? undefined : this.functionData)
    },
    /** Returns whether the record was loaded. */
    async load(knownFunction?: FunctionRecord): Promise<boolean> {
      const isNewest = trackLatest(this, 'record')
      const { bizId = '', functionId = '', fromPage } = this.params
      if (!bizId || !functionId) return this.refuse('没有权限访问')
      if (this.state !== 'ready') this.state = 'loading'
      this.isFetching = true
      let fn = knownFunction
      try {
        if (!fn) {
          const functionRequest = this.$d.api.form.getFormFunctionData({}, [bizId, functionId], { ...quiet, notLogin: true })
          const [mayOpen] = await Promise.all([this.mayOpen(bizId, functionId, fromPage), functionRequest.catch(() => {})])
          // The login has replaced the page.
          if (!mayOpen && isLinked(this.$page.query)) return false
          if (!mayOpen) return isNewest() && this.refuse(fromPage === 'IM' ? '' : '没有权限访问')
          fn = await functionRequest
        }
        if (!isNewest()) return false
        const answer = await this.fetchRecord(fn)
        return isNewest() && this.applyRecord(fn, answer)
      } catch (failure) {
        return isNewest() && this.loadFailed(failure, Boolean(fn))
      } finally {
        if (isNewest()) this.isFetching = false
      }
    },
    async mayOpen(bizId: string, functionId: string, fromPage?: string): Promise<boolean> {
      if (fromPage === 'IM') {
        const query = { functionId, systemid: this.systemId || undefined }
        return (await this.$d.api.form.purviewCheckOne(query, [bizId], quiet)) === true
      }
      if (isLinked(this.$page.query)) return requireLogin(this, '/pages/enterprise/form-page/index')
      try {
        await this.$d.api.org.authinfo({ systemid: platformSystemid }, [], quiet)
        return true
      } catch (failure) {
        // Only a response can refuse access; without one it is unknown.
        if (failure instanceof ApiError && failure.response.code !== undefined && !isExpired(failure.response.code)) return false
        throw failure
      }
    },
    fetchRecord(fn: FunctionRecord, options = quiet): Promise<RecordLoadReply> {
      const { bizId, functionId, dataId, fromPage, nonceStr, copyDataId, copyFuncId } = this.params
      const mode = modeOf(fn)
      if (fromPage === 'shared' || (mode === 'Show' && !this.authCode))
        this.$page.access.authCode = this.authCode = __SETTINGS__.sharedAuthCode
      const isCopy = copyDataId !== undefined
      return this.$d.api.form.getFormData<RecordLoadReply>(
        { acture: isCopy ? 'copyData' : commands[mode], dataId: dataId ?? copyDataId, functionId, nonceStr, copyDataId },
        [bizId!, isCopy ? copyFuncId! : functionId!],
        options,
      )
    },
    /** Replaces everything at once, so that no action can affect another record. */
    applyRecord(fn: FunctionRecord, answer: RecordLoadReply): boolean {
      const { bizId = '', functionId = '', dataId, fromPage, serviceId, copyFuncId, penetrateElementsMap } = this.params
      const { formDefinition, formData, defaultFormData, pdfStream = '', inPageAlert = '' } = answer
      const mode = modeOf(fn)
      this.functionData = fn
      this.router = parseJson<{ pageRouter?: PageRouter }>(fn.config, {}).pageRouter ?? {}
      this.title = this.router.title || formDefinition?.showName || this.title
      if (mode !== 'New' && !formData) {
        this.$page.opener.emit('refresh')
        return this.refuse('数据不存在')
      }
      this.pdfStream = pdfStream
      this.showDocument = Boolean(pdfStream) && !this.keepForm
      this.keepForm = false
      Object.assign(this, { inPageAlert, formDefinition, defaultFormData, runningData: formData ?? undefined })
      this.extParam = {
        isEdit: fromPage === 'shared' ? 'Show' : mode,
        realIsEdit: mode,
        bizId,
        functionId,
        dataId,
        formId: formData?.formId,
        functionResourceId: fn.resourceId,
        systemid: this.systemId || undefined,
        serviceId,
        fromPage,
        isCopy: Boolean(copyFuncId),
        penetrateElementsMap,
        refreshNum: (this.extParam.refreshNum ?? 0) + 1,
      }
      this.state = 'ready'
      if (dataId && !this.$page.closeSignal.aborted) this.$page.opener.emit('recordShown', { id: dataId, version: formData?.version })
      return true
    },
    refuse(reason: string): false {
      Object.assign(this, { state: 'refused', invalidMsg: reason, isFetching: false })
      return false
    },
    loadFailed(failure: unknown, isRecord: boolean): false {
      if (!(failure instanceof ApiError)) console.error(failure)
      const { code } = failure instanceof ApiError ? failure.response : {}
      const { fromPage, viewButton } = this.params
      Object.assign(this, { state: 'failed', invalidMsg: serverMessageOf(failure) })
      // No response: the page offers to retry.
      if (!isRecord || code === undefined || isExpired(code)) return false
      // In a list the user can step on; a shared record has no page to go back to.
      if (fromPage === 'shared' || viewButton?.isFormList) return this.refuse(this.invalidMsg)
      this.$page.opener.emit('refresh')
      showToast({ title: this.invalidMsg, callback: () => this.$page.leave() })
      return false
    },
    /** Switches between document and form. The form is loaded again, unless it has unsaved input. */
    switchDocument() {
      this.showDocument = !this.showDocument
      if (this.showDocument || this.$page.hasUnsaved) return
      this.keepForm = true
      void this.reload()
    },
  },
})
