import type { Ids } from './params'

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
export type MoreType = keyof typeof entries
export interface MoreEntry {
  type: MoreType
  text: string
  icon: string
}

/** What else can be done with an affair. `chat` says which talks its form allows. */
export function getBtnArray(
  { state, bpmStopFunctionId, beFrom }: Pick<Ids, 'state' | 'bpmStopFunctionId' | 'beFrom'>,
  nodeType: number,
  chat: { imGroup: boolean; imMeet: boolean },
): MoreEntry[] {
  const isNew = state === 1 || state === 4
  const canTalk = bpmStopFunctionId ? state === 2 : !isNew
  const offered: Record<MoreType, boolean> = {
    lock: true,
    flow: true,
    draft: !bpmStopFunctionId && (isNew ? beFrom !== 'form' : state === 0 && nodeType === 1),
    discuss: canTalk && chat.imGroup,
    meeting: canTalk && chat.imMeet,
    reception: state === 2 || (state === 3 && !bpmStopFunctionId),
    end: Boolean(bpmStopFunctionId) && state !== 2,
    forward: state === 0 && (nodeType === 1 || nodeType === 2),
  }
  return Object.entries(entries).flatMap(([type, entry]) => (offered[type as MoreType] ? [{ type: type as MoreType, ...entry }] : []))
}
