import { reactive, type ComponentCustomProperties } from 'vue'
import type { RecordForm } from '@/components/kolt-form/b-form/record-form'
import { asFormMode, getFuncActionTypeHandlerName, parseJson } from '@/components/kolt-form/formUtils'
import { undefinedIfDeleted } from '@/components/kolt-form/record-saver'
import type { ExtParam, FormDataRecord, FormDefinition, FormMode, FunctionRecord } from '@/components/kolt-form/types'
import { platformSystemid } from '@/http/common'
import { background, quiet } from '@/http/endpoints'
import { ApiError, isExpired, serverMessageOf } from '@/http/envelope'
import type { PageRouter, RecordLoadReply } from '@/http/groups/form'
import { showToast } from '@/shell/notices'
import type { Query } from '@/shell/routes'
import { requireLogin } from '@/utils/link-login'
import { trackLatest } from '@/utils/track-latest'
import type { RecordPageParams } from './open'

type Host = Pick<ComponentCustomProperties, '$d' | '$page' | '$pages'>

const modeOf = ({ handlerName }: FunctionRecord) => asFormMode(getFuncActionTypeHandlerName(handlerName))
const commands: Record<FormMode, string> = {
  New: 'dataCreateFunctionShowFormDef',
  Update: 'dataUpdateFunctionShowFormDef',
  Show: 'dataShowFunctionFormDef',
}

/** Opened by a link from another platform, or to a shared record. */
const isLinked = ({ fromPage }: Query) => fromPage === 'outer_chain' || fromPage === 'shared'

/**
 * Loads a record with its function and definition, if the user may see it. `form` returns the form that shows it: each load creates another
 * one, and until the first is built there is none.
 */
export function openedRecord(host: Host, form: () => RecordForm | undefined) {
  const { $page } = host
  const { api } = host.$d
  /** The next load shows the form, even if there is a document. Stays set if a newer load replaces that one. */
  let showsFormNext = false

  const record = reactive({
    form,
    /** The requested record. It may still be loading, or have failed. */
    params: {} as RecordPageParams,
    state: 'loading' as 'loading' | 'ready' | 'refused' | 'failed',
    /** A record is loading: another one, or the current one again. */
    isFetching: false,
    /** Why the record can't be shown. */
    failure: '',
    title: '',
    router: {} as PageRouter,
    functionData: undefined as FunctionRecord | undefined,
    formDefinition: undefined as FormDefinition | undefined,
    runningData: undefined as FormDataRecord | undefined,
    defaultFormData: undefined as FormDataRecord | undefined,
    /** The displayed record, and how it was opened. */
    extParam: { isEdit: 'Show', bizId: '', functionId: '' } as ExtParam,
    /** The record as a document, and whether the document covers the form. */
    pdfStream: '',
    showsDocument: false,
    inPageAlert: '',

    /** Shows the record that the opener names. The previous one stays on the screen until it is loaded. */
    open(params: RecordPageParams): Promise<boolean> {
      const { systemId, systemid, authCode } = params
      record.params = params
      $page.access = { systemid: systemId || systemid || $page.access.systemid, authCode }
      return record.load()
    },
    /** Loads the current record again. */
    reload(): Promise<boolean> {
      return record.load(record.isFetching ? undefined : record.functionData)
    },
    /** Returns whether the record was loaded. */
    async load(knownFunction?: FunctionRecord): Promise<boolean> {
      const isNewest = trackLatest(record)
      const { bizId = '', functionId = '', fromPage } = record.params
      if (!bizId || !functionId) return refuse('没有权限访问')
      if (record.state !== 'ready') record.state = 'loading'
      record.isFetching = true
      let fn = knownFunction
      try {
        if (!fn) {
          const functionRequest = api.form.getFormFunctionData({}, [bizId, functionId], { ...quiet, notLogin: true })
          const [mayOpen] = await Promise.all([isAllowed(bizId, functionId, fromPage), functionRequest.catch(() => {})])
          // The login has replaced the page.
          if (!mayOpen && isLinked($page.query)) return false
          if (!mayOpen) return isNewest() && refuse(fromPage === 'IM' ? '' : '没有权限访问')
          fn = await functionRequest
        }
        if (!isNewest()) return false
        if (fromPage === 'shared' || (modeOf(fn) === 'Show' && !$page.access.authCode)) $page.access.authCode = __SETTINGS__.sharedAuthCode
        const reply = await fetchRecord(fn)
        return isNewest() && show(fn, reply)
      } catch (failure) {
        return isNewest() && reportFailure(failure, Boolean(fn))
      } finally {
        if (isNewest()) record.isFetching = false
      }
    },
    /** The displayed record as it is on the server now; undefined if it was deleted. */
    async readStored(): Promise<FormDataRecord | undefined> {
      const { bizId, functionId, dataId, isEdit } = record.extParam
      const query = { acture: commands[isEdit], dataId, functionId }
      const reading = api.form.getFormData<RecordLoadReply>(query, [bizId, functionId], background)
      return (await undefinedIfDeleted(reading))?.formData ?? undefined
    },
    /**
     * Shows the form again if its definition has changed since it was opened. Locks the page meanwhile: a row that is opened now, or a
     * photo still uploading, would be lost with the form.
     */
    async reloadIfRedefined(): Promise<void> {
      record.isFetching = true
      await form()!
        .view.states.reloadIfRedefined(readDefinition)
        .catch(() => {})
      record.isFetching = false
    },
    /** Switches between document and form. The form is loaded again, unless it has unsaved input. */
    switchDocument(): void {
      record.showsDocument = !record.showsDocument
      if (record.showsDocument || $page.hasUnsaved) return
      showsFormNext = true
      void record.reload()
    },
  })

  async function isAllowed(bizId: string, functionId: string, fromPage?: string): Promise<boolean> {
    if (fromPage === 'IM') {
      const query = { functionId, systemid: $page.access.systemid || undefined }
      return (await api.form.purviewCheckOne(query, [bizId], quiet)) === true
    }
    if (isLinked($page.query)) return requireLogin(host, '/pages/enterprise/form-page/index')
    try {
      await api.org.authinfo({ systemid: platformSystemid }, [], quiet)
      return true
    } catch (failure) {
      // Only a response can refuse access; without one it is unknown.
      if (failure instanceof ApiError && failure.response.code !== undefined && !isExpired(failure.response.code)) return false
      throw failure
    }
  }

  function fetchRecord(fn: FunctionRecord, options = quiet): Promise<RecordLoadReply> {
    const { bizId, functionId, dataId, nonceStr, copyDataId, copyFuncId } = record.params
    const mode = modeOf(fn)
    const isCopy = copyDataId !== undefined
    return api.form.getFormData<RecordLoadReply>(
      { acture: isCopy ? 'copyData' : commands[mode], dataId: dataId ?? copyDataId, functionId, nonceStr, copyDataId },
      [bizId!, isCopy ? copyFuncId! : functionId!],
      options,
    )
  }

  /** The current definition of the form, and how to show it. */
  async function readDefinition() {
    const { bizId, functionId } = record.extParam
    const functionRequest = api.form.getFormFunctionData({}, [bizId, functionId], background)
    const [functionData, reply] = await Promise.all([functionRequest, fetchRecord(record.functionData!, background)])
    // An open row or picker belongs to the current form.
    await $page.untilIdle()
    if (record.extParam.isEdit !== 'New' && !reply.formData) return
    const showForm = () => {
      showsFormNext = true
      show(functionData, { ...reply, inPageAlert: undefined })
    }
    return { functionData, formDefinition: reply.formDefinition, show: showForm }
  }

  /** Replaces everything at once, so that no action can affect another record. */
  function show(fn: FunctionRecord, reply: RecordLoadReply): boolean {
    const { bizId = '', functionId = '', dataId, fromPage, serviceId, copyFuncId, penetrateElementsMap } = record.params
    const { formDefinition, formData, defaultFormData, pdfStream = '', inPageAlert = '' } = reply
    const mode = modeOf(fn)
    record.functionData = fn
    record.router = parseJson<{ pageRouter?: PageRouter }>(fn.config, {}).pageRouter ?? {}
    record.title = record.router.title || formDefinition?.showName || record.title
    if (mode !== 'New' && !formData) {
      $page.opener.emit('refresh')
      return refuse('数据不存在')
    }
    const showsDocument = Boolean(pdfStream) && !showsFormNext
    showsFormNext = false
    Object.assign(record, { pdfStream, showsDocument, inPageAlert, formDefinition, defaultFormData, runningData: formData ?? undefined })
    record.extParam = {
      isEdit: fromPage === 'shared' ? 'Show' : mode,
      realIsEdit: mode,
      bizId,
      functionId,
      dataId,
      formId: formData?.formId,
      functionResourceId: fn.resourceId,
      systemid: $page.access.systemid || undefined,
      serviceId,
      fromPage,
      isCopy: Boolean(copyFuncId),
      penetrateElementsMap,
      refreshNum: (record.extParam.refreshNum ?? 0) + 1,
    }
    record.state = 'ready'
    if (dataId && !$page.closeSignal.aborted) $page.opener.emit('recordShown', { id: dataId, version: formData?.version })
    return true
  }

  function refuse(failure: string): false {
    Object.assign(record, { state: 'refused', failure, isFetching: false })
    return false
  }

  function reportFailure(failure: unknown, isRecord: boolean): false {
    if (!(failure instanceof ApiError)) console.error(failure)
    const { code } = failure instanceof ApiError ? failure.response : {}
    const { fromPage, viewButton } = record.params
    Object.assign(record, { state: 'failed', failure: serverMessageOf(failure) })
    // No response: the page offers to retry.
    if (!isRecord || code === undefined || isExpired(code)) return false
    // In a list the user can step on; a shared record has no page to go back to.
    if (fromPage === 'shared' || viewButton?.isFormList) return refuse(record.failure)
    $page.opener.emit('refresh')
    showToast({ title: record.failure, callback: () => $page.leave() })
    return false
  }

  return record
}
export type OpenedRecord = ReturnType<typeof openedRecord>
