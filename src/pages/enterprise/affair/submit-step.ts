import { parseSubmitResult, sameValue } from '@/components/kolt-form/formUtils'
import { addPaymentHint } from '@/components/kolt-form/payment'
import { rowVersions } from '@/components/kolt-form/sent-record'
import type { FieldValue } from '@/components/kolt-form/types'
import { quiet } from '@/http/endpoints'
import { ApiError } from '@/http/envelope'
import type { NodeGroup } from '@/http/groups/affair'
import { dialog } from '@/shell/notices'
import type { Affair, Host, PageInfo } from './affair'
import { StepType } from './codes'
import type { FlowRecord } from './components/AffairForm.vue'
import type { StepInput } from './submission-checks'
import type { Destinations } from './node-choice'
import { isStartOrDraft, isNotStarted } from './params'

export interface Step {
  title: string
  type: StepType
  /** The form's values, checked before the next nodes were loaded. */
  form?: FlowRecord
  /** The possible next nodes, with the people who can handle them. */
  nodes?: NodeGroup
}

/** Adds a hint for payments that are still being processed. */
export const describeRejection = (host: Host, affair: Affair, refusal: string): string =>
  addPaymentHint(host, affair.pageInfo.value?.form.extParam.dataId, refusal)

/** After these messages the user can't handle the affair any more. */
export const isHandledElsewhere = (reason: string): boolean => ['已处理', '已回退', '结果异常'].some((part) => reason.includes(part))

const hiddenFields = ['id', 'version', 'gmt_create', 'gmt_modified']
const toComparableValues = (values: FieldValue[]): unknown[] =>
  values
    .filter(({ un }) => !hiddenFields.includes(un))
    .map(({ un, sv, rv }) => [
      un,
      rv?.selectDatas?.map((row: { formElements: FieldValue[] }) => toComparableValues(row.formElements)) ?? rv ?? sv,
    ])

/** The values that the form shows, without the printed document, whose name differs in every response. */
export function getShownValues({ formDefinition, form }: PageInfo): unknown[] {
  const keys = formDefinition.formElements.map(({ uniqueName }) => uniqueName)
  return toComparableValues((form.runningData?.formElements ?? []).filter(({ un }) => keys.includes(un)))
}

/** No one has saved the record since, even if values that the server computes differ. */
export function hasSameVersion({ form: { runningData: now } }: PageInfo, { form: { runningData: before } }: PageInfo): boolean {
  return Boolean(now?.version && before) && sameValue([now!.version, rowVersions(now!)], [before!.version, rowVersions(before!)])
}

export function collectStepFields({ params, ...affair }: Affair, { type, form }: Step, destinations?: Destinations): StepInput {
  const { ext } = params
  const item = affair.pageInfo.value!
  const rowVersions = affair.form?.form().remoteChanges.rowVersions ?? item.defaultFormData?.subFormRowNoVersion
  const opinionFields = { opinion: affair.message, bpmFiles: affair.bpmFilesIds, level: affair.emergencyDegree }
  const destinationFields = {
    ...(destinations && { destinationJson: JSON.stringify(destinations.destinationJson) }),
    ...(destinations && type === StepType.forward && { trackBranchNodes: destinations.trackBranchNodes.join() }),
    ...(form && { formDataJson: JSON.stringify(form) }),
  }
  if (isNotStarted(params)) {
    const payment = form?.hasQfPaymentPlugin && { qf_serviceId: params.serviceId, qf_bizId: params.bizId }
    return {
      acture: 'dataCreateFunctionSaveBpmData',
      ...opinionFields,
      ...payment,
      ...(affair.draftId && { draftId: affair.draftId }),
      ...destinationFields,
    }
  }
  return {
    acture: type === StepType.back ? 'dataDoneFunctionBackBpmData' : 'dataDoneFunctionSaveBpmData',
    subBpmDefId: params.bpmDefId || item.bpmDefId,
    instanceId: params.instanceId || ext.instanceId,
    taskId: params.taskId || ext.taskId,
    messageId: params.messageId || ext.messageId,
    bizId: params.bizId,
    bpmDoneFunctionId: params.bpmDoneFunctionId || params.functionId,
    bpmViewFunctionId: params.bpmViewFunctionId || ext.bpmViewFunctionId,
    ...opinionFields,
    ...(type !== StepType.back && rowVersions && { subFormRowNoVersionMap: JSON.stringify(rowVersions) }),
    ...destinationFields,
  }
}

interface RejectionOptions {
  /** Submits the same input again, despite the warnings. */
  submitAnyway?: () => void
  /** Called if the user can't handle the affair any more. */
  leave?: () => void
  includesForm?: boolean
}

/**
 * Shows why the server has rejected a request, on the page that sent it, and rethrows the error as reported. The user can ignore warnings,
 * unless the record has changed: then the form shows the changes.
 */
export async function awaitOrShowRejection<T>(
  host: Host,
  affair: Affair,
  work: Promise<T>,
  { submitAnyway, leave, includesForm }: RejectionOptions,
): Promise<T> {
  try {
    return await work
  } catch (failure) {
    if (!(failure instanceof ApiError) || failure.isReported || failure.response.code === undefined) throw failure
    // Ignoring a warning would also ignore changes that couldn't be loaded.
    const rejectAsUnknown = () => Promise.reject(new ApiError({ code: 500, msg: '没有收到服务器的答复，请重试' }))
    if (includesForm && (await affair.form?.mergeNewer().catch(rejectAsUnknown))) throw new ApiError(failure.response, true)
    const { frame } = host.$page
    host.$page.showAgain()
    const contentStyle = { textAlign: 'left', wordBreak: 'break-all' } as const
    let refusal = ''
    parseSubmitResult(failure.response, {
      onConfirm: (content) =>
        frame?.showConfirm(
          { content, contentStyle, confirmText: '继续', cancelText: '暂不提交', confirm: submitAnyway, showConfirmButton: !!submitAnyway },
          true,
        ),
      onError: (content) => (refusal = content),
    })
    if (refusal) {
      const cancelCb = isHandledElsewhere(refusal) ? leave : undefined
      frame?.showConfirm({ content: describeRejection(host, affair, refusal), contentStyle, showConfirmButton: false, cancelCb }, true)
      if (!cancelCb && includesForm) void affair.reloadIfRedefined()
    }
    throw new ApiError(failure.response, true)
  }
}

/** Only a step forward submits the form's input. */
export async function confirmDiscardingForm({ form }: Affair): Promise<false | void> {
  if (form?.isDirty() && !(await dialog({ content: '单据中填写的内容不会保存，确定要继续吗？', confirmText: '继续' }))) return false
}

export const saveStep = ({ $d: { api } }: Host, { params }: Affair, fields: object): Promise<unknown> => {
  const functionId = isStartOrDraft(params) ? params.functionId : params.bpmDoneFunctionId
  return api.affair.saveProcess(fields, [params.bizId, functionId], quiet)
}
