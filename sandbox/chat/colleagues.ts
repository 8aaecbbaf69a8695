/*
 * Plays the other side of a chat: picks one member who may answer a stored message and, 1.5
 * seconds later, sends a canned text in that member's name through sendMessage.
 */
import type { Contents, MessageType } from '../../src/chat/records'
import { pick } from '../sample'
import { profileOf, personOf, sendMessage, type ChatState, type Room } from './rooms'

const replies: Partial<Record<MessageType, string[]>> = {
  text: ['收到，我看一下', '好的，下午给你答复', '没问题，就按这个来', '我确认一下数量再回你', '可以，麻烦把单号发我'],
  image: ['照片收到了，很清楚', '看到了，我转给车间'],
  video: ['视频看过了，问题应该在夹具'],
  audio: ['听到了，我马上处理'],
  custom: ['文件收到，我先看看'],
}

/** Replies for a member who has never logged in to the chat; in groups only if they are mentioned. */
export function replyAsColleague(state: ChatState, room: Room, to: string, { type, payload, seq }: Room['messages'][number]): void {
  const { text = '' } = payload as Partial<Contents['text']>
  const colleagues = [...room.members.keys()].filter(
    (userID) => userID !== to && personOf(state.world, userID) && !state.loggedInUsers.has(userID),
  )
  // A direct room has no name, so its other member qualifies at once. In a group, two mentions
  // still give one reply, from the earlier entry in the member list.
  const from = colleagues.find((userID) => room.name === undefined || text.includes(`@${profileOf(state.world, userID).name}`))
  const possibleReplies = replies[type]
  if (!from || !possibleReplies) return
  setTimeout(() => {
    if (room.members.has(from) && room.members.has(to)) sendMessage(state, room, from, 'text', { text: pick(possibleReplies, seq) })
  }, 1500)
}
