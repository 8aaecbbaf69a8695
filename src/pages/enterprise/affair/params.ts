import { parseJson } from '@/components/kolt-form/formUtils'
import type { DraftExtra } from '@/http/groups/affair'
import { urgencyCode } from '@/utils/urgency'
import { AffairState } from './codes'
import type { AffairOpenParams } from './open'

/** The parameters of an open affair, read. */
export type AffairParams = Omit<AffairOpenParams, 'ext' | 'level'> & { ext: DraftExtra; level: number }

/** A record of the opener, or a query, in which all is text. */
export function readParams(rawParams: object): AffairParams {
  const { state, ext: draft, level, dataLock, hasMoreTodo, systemId, systemid, ...params } = rawParams as Record<string, any>
  const ext = parseJson<DraftExtra>(draft, {})
  return {
    ...params,
    state: Number(state) as AffairState,
    ext,
    level: urgencyCode(ext.level ?? level),
    dataLock: String(dataLock) === 'true',
    hasMoreTodo: String(hasMoreTodo) === 'true',
    systemId: systemId || systemid,
    systemid: systemid || systemId,
  }
}

/** It is not under way yet. */
export const isStartOrDraft = ({ state }: Pick<AffairParams, 'state'>): boolean =>
  state === AffairState.start || state === AffairState.draft
/** Its next step begins it; a draft may also belong to a to-do. */
export const isNotStarted = (params: AffairParams): boolean => isStartOrDraft(params) && !params.ext.messageId
/** Done and issued affairs are only looked at. */
export const isReadOnly = ({ state }: Pick<AffairParams, 'state'>): boolean => state === AffairState.handled || state === AffairState.issued

export interface AffairRequest {
  functionId: string
  query: { acture: string; subBpmDefId?: string; instanceId?: string; systemid?: string; [more: string]: unknown }
}

/** With what the server is asked for an affair. */
export function getAffairRequest(params: AffairParams): AffairRequest {
  const { state, ext, bpmDefId, instanceId, taskId, messageId, systemid, formDataId } = params
  const record = formDataId ? { formDataId } : {}
  if (isNotStarted(params)) return { functionId: params.functionId ?? '', query: { acture: 'dataCreateFunctionShowBpmDef', ...record } }
  const command = { acture: 'dataDoneFunctionShowBpmDef', subBpmDefId: bpmDefId }
  // What was written and added lies in the draft itself, and may be too long for an address.
  const { opinion: _, bpmFiles: __, level: ___, changed: ____, ...task } = ext
  if (isStartOrDraft(params)) return { functionId: params.functionId ?? '', query: { ...command, ...task, ...record } }
  const isTodo = state === AffairState.todo
  const functionId = (isTodo ? params.bpmDoneFunctionId : params.bpmViewFunctionId) ?? ''
  return { functionId, query: { ...command, instanceId, taskId, messageId, ...(isTodo && systemid && { systemid }), ...record } }
}

/** The process, the instance and the task, as the server's addresses name them. */
export const processKeys = ({ bpmDefId, instanceId, taskId, ext }: AffairParams, loadedDefId = ''): [string, string, string] => [
  loadedDefId || bpmDefId || '',
  instanceId || ext.instanceId || 'null',
  taskId || ext.taskId || 'start',
]
