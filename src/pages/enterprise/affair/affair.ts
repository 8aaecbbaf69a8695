import { markRaw, reactive, type ComponentCustomProperties } from 'vue'
import type { RecordForm } from '@/components/kolt-form/b-form/record-form'
import { undefinedIfDeleted } from '@/components/kolt-form/record-saver'
import { asFormMode, getFuncActionTypeHandlerName, parseJson } from '@/components/kolt-form/formUtils'
import type { ExtParam, FormDataRecord, FunctionRecord } from '@/components/kolt-form/types'
import { loadable } from '@/components/kolt-loadable/loadable'
import { quiet, background, type ApiCallOptions } from '@/http/endpoints'
import { ApiError, codes, isExpired, serverMessageOf } from '@/http/envelope'
import type { AffairFile, AffairItem, BackGroups } from '@/http/groups/affair'
import type { AccountInfo } from '@/http/groups/org'
import type { StoredFile } from '@/http/groups/others'
import { chinaNow } from '@/shell/clock'
import { trackChanges } from '@/recovery/track-changes'
import { datetime, timeFormat } from '@/utils/datetime'
import { AffairState, NodeType } from './codes'
import type { FlowRecord } from './components/AffairForm.vue'
import type { DraftFields } from './drafts'
import type { NodeChoice } from './node-choice'
import { getAffairRequest, isStartOrDraft, isReadOnly, type AffairParams } from './params'

export type Host = Pick<ComponentCustomProperties, '$d' | '$page' | 'vJWT' | 'vUserInfo'>

/** The data for `b-form`, besides the definition. */
export interface AffairForm {
  functionData: FunctionRecord
  runningData?: FormDataRecord
  extParam: ExtParam
  /** Loads the current record. */
  readStored: () => Promise<FormDataRecord | undefined>
  /** Set if `runningData` is the draft of a to-do: the stored record, and the fields that the user had changed. */
  draftBase?: { record: FormDataRecord; changed?: string[] }
}
/** What other parts of the page can call. */
export interface AffairFormApi {
  form(): RecordForm
  isDirty(): boolean
  /** Called before the user changes anything. */
  startTracking(): void
  /** The current values are saved. */
  markSaved(): void
  validate(): Promise<boolean>
  /** Scrolls to the first invalid field. */
  showInvalid(): Promise<void>
  getFormData(isDraft?: boolean): FlowRecord
  /** Merges what others have changed since the record was read. `true` if there was something, which the user has been shown. */
  mergeNewer(): Promise<boolean>
}
export interface PageInfo extends AffairItem {
  form: AffairForm
}

/** Added on this page or restored from a draft. Submitted with the next step. */
export type NewFile = AffairFile & { isStored?: boolean }

/** A file that the user has just uploaded. Some servers don't return its size. */
export const asNewFile = (file: StoredFile, size: number, { accountName, attributes }: AccountInfo): NewFile => ({
  size,
  ...file,
  createTime: datetime.formatDate2Str('yyyy-MM-dd HH:mm:ss', chinaNow()) ?? '',
  name: accountName,
  logo: attributes?.mainIdentity?.orgPerson?.logoResource ?? '',
})

/** The steps of approvals and notices don't submit the form. */
function isFormEditable(params: AffairParams, { nextNodeInfo }: AffairItem): boolean {
  const type = Number(nextNodeInfo?.currentNodeType)
  return !isReadOnly(params) && type !== NodeType.approval && type !== NodeType.notice
}

/** An affair on its page: the server's data, and the user's input. */
export function createAffair(host: Host, params: AffairParams) {
  const { api } = host.$d
  const request = getAffairRequest(params)
  let loadCount = 0

  const affair = reactive({
    params: markRaw(params),
    request: markRaw(request),
    pageInfo: loadable<PageInfo>(() =>
      load().catch((failure: unknown) => {
        const { code = codes.unauthorized } = failure instanceof ApiError ? failure.response : {}
        if (!isExpired(code)) affair.refusal = serverMessageOf(failure)
        throw failure
      }),
    ),
    message: '',
    emergencyDegree: params.level,
    newFiles: [] as NewFile[],
    /** The selected group of nodes to which the affair can be sent back. Not its index: after a restart, the server may offer others. */
    backGroup: undefined as keyof BackGroups | undefined,
    /** The selected nodes and people, by group. */
    choices: {} as Record<string, NodeChoice>,
    /** Id of the draft with the last saved input. */
    draftId: params.state === AffairState.draft ? (params.id ?? '') : '',
    /** The previous draft was submitted or deleted on another device. */
    wasDraftLost: false,
    /** Saved as a new draft whose id isn't known yet. */
    draftWithoutId: undefined as DraftFields | undefined,
    draftIdLookup: undefined as Promise<void> | undefined,
    /** When the current draft was saved, and what this device has saved last. */
    draftFrom: '',
    ownDraft: undefined as DraftFields | undefined,
    /** The first section shows the printed document instead of the form. */
    showsDocument: false,
    /** The form begins with a map, which extends to the top of the screen. */
    hasMiniMap: false,
    /** Undefined until rendered. */
    form: undefined as AffairFormApi | undefined,
    /** The form waits for the server and can't be edited. */
    isRefreshing: false,
    /** No further action is possible on this page. */
    isDone: false,
    /** Why the server has rejected the request. */
    refusal: '',

    get isReadOnly(): boolean {
      return isReadOnly(params)
    },
    /** 0 until loaded. Without a type in the response, the node is a start. */
    get nodeType(): number {
      const { value } = affair.pageInfo
      return value ? Number(value.nextNodeInfo?.currentNodeType) || NodeType.start : 0
    },
    get isMapShown(): boolean {
      return affair.hasMiniMap && !affair.showsDocument
    },
    get canSetLevel(): boolean {
      return !affair.isReadOnly && affair.nodeType === NodeType.start
    },
    get title(): string {
      const { bpmDefName, bpmProcessDiagramVo } = affair.pageInfo.value ?? {}
      return bpmDefName || bpmProcessDiagramVo?.bpmDefName || params.bpmDefName || ''
    },
    get bpmFiles(): NewFile[] {
      const ownIds = affair.newFiles.map(({ id }) => id)
      return [...affair.newFiles, ...(affair.pageInfo.value?.bpmFileList ?? []).filter(({ id }) => !ownIds.includes(id))]
    },
    get bpmFilesIds(): string {
      return affair.newFiles
        .filter(({ isStored }) => !isStored)
        .map(({ id }) => id)
        .join()
    },
  })
  const inputChanges = trackChanges(() => [affair.message, affair.bpmFilesIds, affair.emergencyDegree])

  const fetchItem = (options: ApiCallOptions) => api.affair.getProcessData(request.query, [params.bizId, request.functionId], options)
  /** A new affair has a record only if it was opened from a form. */
  function recordIn({ formData, defaultFormData }: AffairItem): FormDataRecord | undefined {
    if (params.state !== AffairState.start) {
      const record = parseJson<FormDataRecord | undefined>(formData?.data, undefined)
      return record && { ...record, subFormRowNoVersion: defaultFormData?.subFormRowNoVersion }
    }
    return params.beFrom === 'form' ? (formData as FormDataRecord) : undefined
  }

  async function readStored(): Promise<FormDataRecord | undefined> {
    const item = await undefinedIfDeleted(fetchItem(background))
    return item && recordIn(item)
  }

  async function load(): Promise<PageInfo> {
    const [item, draft] = await Promise.all([
      fetchItem(quiet),
      params.state === AffairState.draft ? api.affair.getBpmDraftss([params.id], quiet) : undefined,
    ])
    const { formInfoVo, formData, bpmFormResourceId } = item
    const embeddedFunction = formInfoVo.function
    const functionData = embeddedFunction
      ? { ...embeddedFunction, config: JSON.stringify(parseJson(embeddedFunction.config, {})) }
      : await api.form.getFormFunctionData<FunctionRecord>({}, [params.bizId, formInfoVo.authorityId], quiet)
    const realIsEdit = embeddedFunction ? asFormMode(getFuncActionTypeHandlerName(embeddedFunction.handlerName)) : 'Show'
    const mode = isFormEditable(params, item) ? realIsEdit : 'Show'
    const isEdit = mode === 'New' && formData?.identityId ? 'Update' : mode
    if (isEdit !== 'New') host.$page.access.authCode = __SETTINGS__.sharedAuthCode

    if (!loadCount) affair.showsDocument = Boolean(item.pdfStream) && !isStartOrDraft(params)
    if (draft && !loadCount) {
      affair.draftFrom = draft.gmtModified
      affair.message = draft.ext?.opinion ?? ''
      const files = draft.ext?.bpmFiles ?? []
      affair.newFiles = files.map((file) => {
        const newFile = asNewFile(file, 0, host.vUserInfo)
        return {
          ...newFile,
          size: file.size ?? file.fileSize ?? 0,
          createTime: timeFormat(file.createTime || newFile.createTime, 'yyyy-mm-dd hh:MM:ss'),
        }
      })
      inputChanges.markSaved()
    }
    const record = recordIn(item)
    const initialRecord = parseJson(draft?.data, record)
    return markRaw({
      ...item,
      form: {
        functionData,
        runningData: initialRecord,
        extParam: {
          bizId: params.bizId ?? '',
          functionId: formInfoVo.authorityId,
          functionResourceId: bpmFormResourceId,
          formId: formInfoVo.formId,
          systemid: params.systemid,
          isEdit,
          realIsEdit,
          from: 'flow',
          dataId: params.state === AffairState.start ? undefined : initialRecord?.id,
          bpmDraft: Boolean(draft),
          refreshNum: ++loadCount,
        },
        readStored,
        draftBase: draft && record && { record, changed: draft.ext?.changed?.split(',') },
      },
    })
  }

  /** Shows the form again if its definition has changed since it was opened. */
  const reloadIfRedefined = async () => {
    affair.isRefreshing = true
    const read = async () => {
      const info = await load()
      const show = () => void (affair.pageInfo.value = info)
      return { functionData: info.form.functionData, formDefinition: info.formDefinition, show }
    }
    await affair.form
      ?.form()
      .view.states.reloadIfRedefined(read)
      .catch(() => {})
    affair.isRefreshing = false
  }
  return Object.assign(affair, { inputChanges: markRaw(inputChanges), read: load, reloadIfRedefined })
}
export type Affair = ReturnType<typeof createAffair>
