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
import { isNew, isStart } from './params'

export interface Step {
  title: string
  type: StepType
  /** What was checked before the next nodes were asked for. */
  form?: FlowRecord
  /** To which a step forward can lead, and who handles them. */
  nodes?: NodeGroup
}

/** What is said of a refusal. */
export const reasonOf = (host: Host, affair: Affair, refusal: string): string =>
  addPaymentHint(host, affair.pageInfo.value?.form.extParam.dataId, refusal)

/** After these the affair is out of the user's hands. */
export const isHandledElsewhere = (reason: string): boolean => ['已处理', '已回退', '结果异常'].some((part) => reason.includes(part))

const unseen = ['id', 'version', 'gmt_create', 'gmt_modified']
const seen = (values: FieldValue[]): unknown[] =>
  values
    .filter(({ un }) => !unseen.includes(un))
    .map(({ un, sv, rv }) => [un, rv?.selectDatas?.map((row: { formElements: FieldValue[] }) => seen(row.formElements)) ?? rv ?? sv])

/** What the form shows of its record. Its picture has another name at every reading. */
export function shownOf({ formDefinition, form }: PageInfo): unknown[] {
  const keys = formDefinition.formElements.map(({ uniqueName }) => uniqueName)
  return seen((form.runningData?.formElements ?? []).filter(({ un }) => keys.includes(un)))
}

/** Nobody has stored it anew, whatever of it the server works out at every reading. */
export function isUntouched({ form: { runningData: now } }: PageInfo, { form: { runningData: before } }: PageInfo): boolean {
  return Boolean(now?.version && before) && sameValue([now!.version, rowVersions(now!)], [before!.version, rowVersions(before!)])
}

/** What a step sends. */
export function stepFields({ ids, ...affair }: Affair, { type, form }: Step, to?: Destinations): StepInput {
  const { ext } = ids
  const item = affair.pageInfo.value!
  const rowVersions = affair.form?.form().remoteChanges.rowVersions ?? item.defaultFormData?.subFormRowNoVersion
  const words = { opinion: affair.message, bpmFiles: affair.bpmFilesIds, level: affair.emergencyDegree }
  const next = {
    ...(to && { destinationJson: JSON.stringify(to.destinationJson) }),
    ...(to && type === StepType.forward && { trackBranchNodes: to.trackBranchNodes.join() }),
    ...(form && { formDataJson: JSON.stringify(form) }),
  }
  if (isStart(ids)) {
    const payment = form?.hasQfPaymentPlugin && { qf_serviceId: ids.serviceId, qf_bizId: ids.bizId }
    return { acture: 'dataCreateFunctionSaveBpmData', ...words, ...payment, ...(affair.draftId && { draftId: affair.draftId }), ...next }
  }
  return {
    acture: type === StepType.back ? 'dataDoneFunctionBackBpmData' : 'dataDoneFunctionSaveBpmData',
    subBpmDefId: ids.bpmDefId || item.bpmDefId,
    instanceId: ids.instanceId || ext.instanceId,
    taskId: ids.taskId || ext.taskId,
    messageId: ids.messageId || ext.messageId,
    bizId: ids.bizId,
    bpmDoneFunctionId: ids.bpmDoneFunctionId || ids.functionId,
    bpmViewFunctionId: ids.bpmViewFunctionId || ext.bpmViewFunctionId,
    ...words,
    ...(type !== StepType.back && rowVersions && { subFormRowNoVersionMap: JSON.stringify(rowVersions) }),
    ...next,
  }
}

interface AfterRefusal {
  /** Sends the same again, over the warnings. */
  goOn?: () => void
  /** The affair is out of the user's hands. */
  leave?: () => void
  sendsForm?: boolean
}

/**
 * Shows why the server has refused something, on the page where it was sent from, and passes the refusal on as told.
 * Warnings can be read and overridden, unless the record has changed: then the form says so, and shows what has become of it.
 */
export async function orShowRejection<T>(
  host: Host,
  affair: Affair,
  work: Promise<T>,
  { goOn, leave, sendsForm }: AfterRefusal,
): Promise<T> {
  try {
    return await work
  } catch (failure) {
    if (!(failure instanceof ApiError) || failure.isReported || failure.response.code === undefined) throw failure
    // To go on over a warning would also go over what could not be read.
    const isUnknown = () => Promise.reject(new ApiError({ code: 500, msg: '没有收到服务器的答复，请重试' }))
    if (sendsForm && (await affair.form?.mergeNewer().catch(isUnknown))) throw new ApiError(failure.response, true)
    const { frame } = host.$page
    host.$page.showAgain()
    const contentStyle = { textAlign: 'left', wordBreak: 'break-all' } as const
    let refusal = ''
    parseSubmitResult(failure.response, {
      onConfirm: (content) =>
        frame?.showConfirm(
          { content, contentStyle, confirmText: '继续', cancelText: '暂不提交', confirm: goOn, showConfirmButton: !!goOn },
          true,
        ),
      onError: (content) => (refusal = content),
    })
    if (refusal) {
      const cancelCb = isHandledElsewhere(refusal) ? leave : undefined
      frame?.showConfirm({ content: reasonOf(host, affair, refusal), contentStyle, showConfirmButton: false, cancelCb }, true)
      if (!cancelCb && sendsForm) void affair.renewForm()
    }
    throw new ApiError(failure.response, true)
  }
}

/** Only a step forward takes along what was typed into the form. */
export async function letsGoOfForm({ form }: Affair): Promise<false | void> {
  if (form?.hasTyped() && !(await dialog({ content: '单据中填写的内容不会保存，确定要继续吗？', confirmText: '继续' }))) return false
}

export const saveStep = ({ $d: { api } }: Host, { ids }: Affair, fields: object): Promise<unknown> => {
  const functionId = isNew(ids) ? ids.functionId : ids.bpmDoneFunctionId
  return api.affair.saveProcess(fields, [ids.bizId, functionId], quiet)
}
