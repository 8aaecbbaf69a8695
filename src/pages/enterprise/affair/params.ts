import { parseJson } from '@/components/kolt-form/formUtils'
import type { DraftExtra } from '@/http/groups/affair'
import { urgencyCode } from '@/utils/urgency'
import { AffairState } from './codes'
import type { AffairOpenParams } from './open'

/** The parsed parameters of an affair. */
export type AffairParams = Omit<AffairOpenParams, 'ext' | 'level'> & { ext: DraftExtra; level: number }

/** Accepts the opener's parameters, or a query, which contains only strings. */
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

export const isStartOrDraft = ({ state }: Pick<AffairParams, 'state'>): boolean =>
  state === AffairState.start || state === AffairState.draft
/** True until the affair is started. False for the draft of a to-do: its affair is already running. */
export const isNotStarted = (params: AffairParams): boolean => isStartOrDraft(params) && !params.ext.messageId
/** Handled and issued affairs. */
export const isReadOnly = ({ state }: Pick<AffairParams, 'state'>): boolean => state === AffairState.handled || state === AffairState.issued

export interface AffairRequest {
  functionId: string
  query: { acture: string; subBpmDefId?: string; instanceId?: string; systemid?: string; [more: string]: unknown }
}

/** The function and the query that load an affair. */
export function getAffairRequest(params: AffairParams): AffairRequest {
  const { state, ext, bpmDefId, instanceId, taskId, messageId, systemid, formDataId } = params
  const record = formDataId ? { formDataId } : {}
  if (isNotStarted(params)) return { functionId: params.functionId ?? '', query: { acture: 'dataCreateFunctionShowBpmDef', ...record } }
  const command = { acture: 'dataDoneFunctionShowBpmDef', subBpmDefId: bpmDefId }
  // The draft on the server contains these fields. They may be too long for a URL.
  const { opinion: _, bpmFiles: __, level: ___, changed: ____, ...task } = ext
  if (isStartOrDraft(params)) return { functionId: params.functionId ?? '', query: { ...command, ...task, ...record } }
  const isTodo = state === AffairState.todo
  const functionId = (isTodo ? params.bpmDoneFunctionId : params.bpmViewFunctionId) ?? ''
  return { functionId, query: { ...command, instanceId, taskId, messageId, ...(isTodo && systemid && { systemid }), ...record } }
}

/** The process, the instance and the task, for the paths of requests. */
export const processKeys = ({ bpmDefId, instanceId, taskId, ext }: AffairParams, loadedDefId = ''): [string, string, string] => [
  loadedDefId || bpmDefId || '',
  instanceId || ext.instanceId || 'null',
  taskId || ext.taskId || 'start',
]
