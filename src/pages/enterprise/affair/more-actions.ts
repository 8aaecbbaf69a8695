/*
 * Works out which extra actions an open affair offers, from its state, the type of its node and
 * what the form allows. A table of conditions is evaluated first, then the entries whose condition
 * holds are returned with their text and icon.
 */
import { AffairState, NodeType } from './codes'
import { isStartOrDraft, type AffairParams } from './params'

/**
 * The order of the keys is the order of the returned actions.
 */
const entries = {
  lock: { text: '数据锁定', icon: 'suoding' },
  flow: { text: '查看流程', icon: 'eye' },
  draft: { text: '保存草稿', icon: 'file-edit' },
  discuss: { text: '讨论', icon: 'chat' },
  meeting: { text: '会议', icon: 'file-video' },
  reception: { text: '取回', icon: 'come-go-circle' },
  end: { text: '撤销', icon: 'come-go-circle' },
  forward: { text: '转交', icon: 'come-go-circle' },
}
export type MoreActionType = keyof typeof entries
export interface MoreAction {
  type: MoreActionType
  text: string
  icon: string
}

/** `chat`: whether the form allows discussions and meetings. */
export function findMoreActions(
  { state, bpmStopFunctionId, beFrom }: Pick<AffairParams, 'state' | 'bpmStopFunctionId' | 'beFrom'>,
  nodeType: number,
  chat: { imGroup: boolean; imMeet: boolean },
): MoreAction[] {
  const isTodo = state === AffairState.todo
  const isHandled = state === AffairState.handled
  const canTalk = bpmStopFunctionId ? isHandled : !isStartOrDraft({ state })
  // The `Record` type demands a condition for each key of `entries`. Example: a to-do at a
  // collaboration node with a `bpmStopFunctionId` gets lock, flow, end and forward; without that
  // id, `end` goes and `draft` can appear.
  const offered: Record<MoreActionType, boolean> = {
    lock: true,
    flow: true,
    draft: !bpmStopFunctionId && (isStartOrDraft({ state }) ? beFrom !== 'form' : isTodo && nodeType === NodeType.collaboration),
    discuss: canTalk && chat.imGroup,
    meeting: canTalk && chat.imMeet,
    reception: isHandled || (state === AffairState.issued && !bpmStopFunctionId),
    end: Boolean(bpmStopFunctionId) && !isHandled,
    forward: isTodo && (nodeType === NodeType.collaboration || nodeType === NodeType.approval),
  }
  return Object.entries(entries).flatMap(([type, entry]) =>
    offered[type as MoreActionType] ? [{ type: type as MoreActionType, ...entry }] : [],
  )
}
