import { parseJson } from '@/components/kolt-form/formUtils'
import type { DraftExtra } from '@/http/groups/affair'
import { urgencyCode } from '@/utils/urgency'
import { AffairState } from './codes'
import type { AffairOpenParams } from './open'

/** The parameters of an open affair, read. */
export type Ids = Omit<AffairOpenParams, 'ext' | 'level'> & { ext: DraftExtra; level: number }

/** A record of the opener, or a query, in which all is text. */
export function readParams(given: object): Ids {
  const { state, ext: draft, level, dataLock, hasMoreTodo, systemId, systemid, ...ids } = given as Record<string, any>
  const ext = parseJson<DraftExtra>(draft, {})
  return {
    ...ids,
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
export const isNew = ({ state }: Pick<Ids, 'state'>): boolean => state === AffairState.start || state === AffairState.draft
/** Its next step begins it; a draft may also belong to a to-do. */
export const isStart = (ids: Ids): boolean => isNew(ids) && !ids.ext.messageId
/** Done and issued affairs are only looked at. */
export const isOver = ({ state }: Pick<Ids, 'state'>): boolean => state === AffairState.handled || state === AffairState.issued

export interface AjaxParams {
  functionId: string
  query: { acture: string; subBpmDefId?: string; instanceId?: string; systemid?: string; [more: string]: unknown }
}

/** With what the server is asked for an affair. */
export function getAjaxParams(ids: Ids): AjaxParams {
  const { state, ext, bpmDefId, instanceId, taskId, messageId, systemid, formDataId } = ids
  const record = formDataId ? { formDataId } : {}
  if (isStart(ids)) return { functionId: ids.functionId ?? '', query: { acture: 'dataCreateFunctionShowBpmDef', ...record } }
  const command = { acture: 'dataDoneFunctionShowBpmDef', subBpmDefId: bpmDefId }
  // What was written and added lies in the draft itself, and may be too long for an address.
  const { opinion: _, bpmFiles: __, level: ___, changed: ____, ...task } = ext
  if (isNew(ids)) return { functionId: ids.functionId ?? '', query: { ...command, ...task, ...record } }
  const isTodo = state === AffairState.todo
  const functionId = (isTodo ? ids.bpmDoneFunctionId : ids.bpmViewFunctionId) ?? ''
  return { functionId, query: { ...command, instanceId, taskId, messageId, ...(isTodo && systemid && { systemid }), ...record } }
}

/** The process, the instance and the task, as the server's addresses name them. */
export const processKeys = ({ bpmDefId, instanceId, taskId, ext }: Ids, loadedDefId = ''): [string, string, string] => [
  loadedDefId || bpmDefId || '',
  instanceId || ext.instanceId || 'null',
  taskId || ext.taskId || 'start',
]
