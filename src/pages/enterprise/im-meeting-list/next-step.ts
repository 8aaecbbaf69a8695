import type { Discussion, Meeting } from '@/http/groups/im'
import type { ImBridgeMessage } from '@/store'

/** What a tap on a row leads to. */
export interface NextStep {
  notice?: string
  /** Sent to the chat host. */
  message?: ImBridgeMessage
  /** Camera and microphone are needed. */
  needsCamera?: boolean
  /** The user can enter or dissolve the discussion. */
  canDissolve?: boolean
}

export const startChatMessage = (id: string): ImBridgeMessage => ({ action: 'startChat', id, fromApp: 'true' })

/** The server may send `state` as text. */
export const isMeetingActive = ({ state }: Pick<Meeting, 'state'>): boolean => Number(state) === 1

/** `hasEnded`: it has ended since the list was loaded. */
export function stepForDiscussion({ groupId, isActive, canGetIn, canDelete }: Discussion, hasEnded: boolean): NextStep {
  if (!isActive) return { notice: hasEnded ? '讨论已结束' : undefined, message: { action: 'chatHistory', id: groupId } }
  if (!canGetIn) return { notice: '请通过邀请加入讨论' }
  return canDelete ? { canDissolve: true } : { message: startChatMessage(groupId) }
}

export function stepForMeeting(meeting: Meeting, hasEnded: boolean): NextStep {
  const { id, imGroupId, last } = meeting
  if (isMeetingActive(meeting)) return { message: { action: 'joinMeeting', id, imGroupId }, needsCamera: true }
  const ended = hasEnded ? '会议已结束' : undefined
  if (last) return { notice: ended, message: { action: 'meetingHistory', id } }
  return { notice: [ended, '数据尚未归档'].filter(Boolean).join('，') }
}
