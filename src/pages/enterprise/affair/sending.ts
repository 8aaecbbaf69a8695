import { parseJson, parseSubmitResult } from '@/components/kolt-form/formUtils'
import { quiet, unheard } from '@/http/endpoints'
import { CallError } from '@/http/envelope'
import type { Page } from '@/shell/pages'
import type { Affair, Host } from './affair'
import { AffairState, NodeType, StepType } from './codes'
import type { FlowRecord } from './components/AffairForm.vue'
import type { Destinations } from './node-choice'
import { isNew, isStart } from './params'

export interface Step {
  title: string
  type: StepType
  /** What was checked before the next node was asked for. */
  form?: FlowRecord
}

/** After these the affair is out of the user's hands. */
export const isGone = (reason: string): boolean => ['已处理', '已回退', '结果异常'].some((part) => reason.includes(part))

/** Only the newest ones: what has just been sent stands there. */
const newest = { pageSize: 15, pageNum: 1, title: '', formIds: '', level: '', bizId: '' }

/** What a step sends. */
export function stepFields({ ids, ...affair }: Affair, { type, form }: Step, to?: Destinations): Record<string, unknown> {
  const { ext } = ids
  const item = affair.pageInfo.value!
  const rowVersions = item.defaultFormData?.subFormRowNoVersion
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
    subBpmDefId: item.bpmDefId || ids.bpmDefId,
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

/** Answers later whether a step has reached the server whose answer got lost: the to-do is done, or a new affair has been issued. */
export function lookOut({ $d: { api } }: Host, affair: Affair): () => Promise<boolean> {
  const { ids } = affair
  if (!isStart(ids)) {
    const messageId = ids.messageId || ids.ext.messageId
    const handled = { ...newest, state: AffairState.handled, purposeType: 'TODO', businessType: 'AFFAIR_BPM_NAME' }
    return async () => (await api.affair.affairList(handled, [], unheard)).aaData.some(({ id }) => id === messageId)
  }
  const issued = async () => (await api.affair.sentList(newest, [], unheard)).aaData
  const before = issued().then((rows) => new Set(rows.map(({ id }) => id)))
  before.catch(() => {})
  return async () => {
    const known = await before
    return (await issued()).some(({ id, bpmDefId }) => !known.has(id) && bpmDefId === affair.pageInfo.value?.bpmDefId)
  }
}

/**
 * Shows why the server has refused something, on the page where it was sent from, and passes the refusal on as told.
 * Warnings can be read and overridden.
 */
export async function orRefusal<T>(page: Page, work: Promise<T>, goOn?: () => void): Promise<T> {
  try {
    return await work
  } catch (failure) {
    if (!(failure instanceof CallError) || failure.told || failure.answer.code === undefined) throw failure
    const { frame } = page
    page.comeBack()
    const contentStyle = { textAlign: 'left', wordBreak: 'break-all', whiteSpace: 'pre-line' } as const
    parseSubmitResult(failure.answer, {
      onConfirm: (content) =>
        frame?.showConfirm(
          { content, contentStyle, confirmText: '继续', cancelText: '暂不提交', confirm: goOn, showConfirmButton: !!goOn },
          true,
        ),
      onError: (content) => {
        if (isGone(content)) page.opener.emit('refresh')
        frame?.showConfirm({ content, contentStyle, showConfirmButton: false }, true)
      },
    })
    throw new CallError(failure.answer, true)
  }
}

function draftFields(affair: Affair, form: FlowRecord): object {
  const { ext: _, ...ids } = affair.ids
  return {
    biz: ids.bizId,
    bpmDefId: affair.pageInfo.value?.bpmDefId || ids.bpmDefId,
    functionId: ids.state === AffairState.todo ? ids.bpmDoneFunctionId : ids.functionId,
    formData: JSON.stringify(form),
    bpmFiles: affair.bpmFilesIds,
    opinion: affair.message,
    // The draft of a to-do remembers which one it belongs to.
    ...(ids.state !== AffairState.draft && affair.nodeType === NodeType.collaboration && parseJson(JSON.stringify(ids), {})),
  }
}

/** Saves a draft. A new one is found again: the next save changes it, and it goes when the affair is started. */
export async function storeDraft({ $d: { api } }: Host, affair: Affair, form: FlowRecord): Promise<void> {
  const { draftssList, editBpmDraftss, saveBpmDraftss } = api.affair
  const fields = draftFields(affair, form)
  if (affair.draftId) return void (await editBpmDraftss(fields, [affair.draftId], quiet))
  const drafts = async () => (await draftssList(newest, [], unheard)).aaData.map(({ id }) => id)
  const before = await drafts().catch(() => undefined)
  const find = async () => (affair.draftId = (before && (await drafts()).find((id) => !before.includes(id))) ?? '')
  try {
    await saveBpmDraftss(fields, [], quiet)
  } catch (failure) {
    const isStored = failure instanceof CallError && failure.isLost && (await find().catch(() => ''))
    if (!isStored) throw failure
  }
  await find().catch(() => '')
}

export const saveStep = ({ $d: { api } }: Host, { ids }: Affair, fields: object): Promise<unknown> => {
  const functionId = isNew(ids) ? ids.functionId : ids.bpmDoneFunctionId
  return api.affair.saveProcess(fields, [ids.bizId, functionId], quiet)
}
