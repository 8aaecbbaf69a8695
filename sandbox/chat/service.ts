/*
 * Carries out the requests that a logged-in phone sends over its socket. A handler gets the user
 * ID from the login, not from the request, and usually finds its room through roomOf or groupOf,
 * which refuse users who are not members. Changes reach the members through sendMessage, addTip or
 * notifyRoom, while the return value answers the caller alone. A refusal is thrown, and the socket
 * code turns it into an error message.
 */
import type { Operation, Operations } from '../../src/chat/records'
import { findFile } from '../files'
import { ensureFound, refuse } from '../core'
import { replyAsColleague } from './colleagues'
import {
  addRoom,
  applicationsFor,
  asGroup,
  sharedCompanyNames,
  conversationFor,
  profileOf,
  groupOf,
  joinRoom,
  leaveRoom,
  messageFor,
  addTip,
  directRoomId,
  roomOf,
  notifyRoom,
  countTodos,
  sendMessage,
  type ChatState,
} from './rooms'
import { signalTodos } from './sample'

/**
 * Operations maps a name to a pair: the request data at 0 and the result at 1.
 */
type Handler<O extends Operation> = (state: ChatState, userID: string, data: Operations[O][0]) => Operations[O][1]
const joinNames = ({ world }: ChatState, userIDs: string[]) => userIDs.map((userID) => profileOf(world, userID).name).join('、')

/** The operations of the chat service for a logged-in user. */
export const operations: { [O in Exclude<Operation, 'login'>]: Handler<O> } = {
  send(state, userID, request) {
    const { ID, conversationID, type, payload } = request
    const room = roomOf(state, userID, conversationID)
    if (room.isClosed) refuse('讨论已结束')
    // Tips come from addTip alone. The ID is the key that recognises a repeated request; if it
    // were undefined, sendMessage would make a new one and store the message twice.
    if (type === 'tip' || !ID) refuse('不支持的消息')
    if (request.type === 'text' && !request.payload?.text?.trim()) refuse('消息内容为空')
    // Takes the path after /space/, so "/space/a.png" gives "a.png". Any other address gives
    // undefined and is refused below; a payload without a url gives false and passes.
    const file = 'url' in payload && payload.url.match(/^\/space\/(.+)$/)?.[1]
    if ('url' in payload && !(file && findFile(state.world, file))) refuse('文件不存在，请重新发送')
    // Must be checked before sendMessage, after which the ID exists in either case. A repeated
    // request gets the stored message back but triggers no second reply.
    const isNew = !room.messages.some((message) => message.ID === ID && message.from === userID)
    const message = sendMessage(state, room, userID, type, payload, { ID })
    if (isNew) replyAsColleague(state, room, userID, message)
    return messageFor(state, room, message, userID)
  },
  older(state, userID, { conversationID, before, count }) {
    const room = roomOf(state, userID, conversationID)
    const { firstSeq } = room.members.get(userID)!
    // Seq n is at index n - 1: before 51 and count 20 give indexes 30 to 49, so seq 31 to 50. The
    // firstSeq bound hides what was written before the user joined.
    const page = room.messages.slice(Math.max(firstSeq - 1, before - 1 - Math.min(count, 100)), before - 1)
    return page.map((message) => messageFor(state, room, message, userID))
  },
  read(state, userID, { conversationID, seq }) {
    const room = roomOf(state, userID, conversationID)
    const memberState = room.members.get(userID)!
    // The position only moves forward and stays within the room: with 9 messages and readSeq 5,
    // seq 3 leaves 5 and seq 12 gives 9.
    memberState.readSeq = Math.max(memberState.readSeq, Math.min(seq, room.messages.length))
    notifyRoom(state, room, [], [userID])
    return null
  },
  revoke(state, userID, { conversationID, ID }) {
    const room = roomOf(state, userID, conversationID)
    const message = ensureFound(room.messages.find((it) => it.ID === ID && it.from === userID))
    if (Date.now() - message.time > 120_000) refuse('发送超过 2 分钟的消息不能撤回')
    if (!message.isRevoked) {
      // The message stays in the array, because seq and index must keep matching. It is delivered
      // again so that phones which reconnect later also learn of the change.
      message.isRevoked = true
      notifyRoom(state, room, [message])
    }
    return null
  },
  arrange(state, userID, { conversationID, isMuted, isPinned }) {
    const room = roomOf(state, userID, conversationID)
    const memberState = room.members.get(userID)!
    // A setting missing from the request keeps its value, while an explicit false is applied.
    Object.assign(memberState, { isMuted: isMuted ?? memberState.isMuted, isPinned: isPinned ?? memberState.isPinned })
    notifyRoom(state, room, [], [userID])
    return null
  },
  // For two people who have never written, roomOf creates the room; newsFor leaves it out until it
  // has a message.
  conversation: (state, userID, { conversationID }) => conversationFor(state, roomOf(state, userID, conversationID), userID),
  groups: ({ rooms }, userID) => [...rooms.values()].filter((room) => room.name !== undefined && room.members.has(userID)).map(asGroup),
  group: (state, userID, { groupID }) => asGroup(groupOf(state, userID, groupID)),
  members(state, userID, { groupID }) {
    const room = groupOf(state, userID, groupID)
    return [...room.members.keys()].map((member) => {
      const { name: nick, avatar } = profileOf(state.world, member)
      const role = member === room.ownerID ? 'owner' : 'member'
      return { userID: member, nick, avatar, companyNames: sharedCompanyNames(state.world, member, userID), role }
    })
  },
  createGroup(state, userID, { ID, name, userIDs }) {
    const existing = state.rooms.get(ID)
    // Repeating the request returns the owner's group unchanged. An ID that belongs to a direct
    // room is refused too, since that has no owner.
    if (existing) return existing.ownerID === userID ? asGroup(existing) : refuse('请重新创建群聊')
    const others = [...new Set(userIDs)].filter((it) => it !== userID)
    if (!others.length) refuse('请选择群成员')
    const room = addRoom(state, ID, [userID], { name: name.trim() || joinNames(state, [userID, ...others.slice(0, 3)]), ownerID: userID })
    try {
      // Throws before adding anyone if one user is unknown; without the cleanup, a group with only
      // its creator would remain.
      joinRoom(state, room, others)
    } catch (failure) {
      state.rooms.delete(ID)
      throw failure
    }
    addTip(state, room, userID, `${joinNames(state, [userID])}创建了群聊，邀请了${joinNames(state, others)}`)
    return asGroup(room)
  },
  renameGroup(state, userID, { groupID, name }) {
    const room = groupOf(state, userID, groupID)
    room.name = name.trim() || refuse('请输入群名称')
    addTip(state, room, userID, `${joinNames(state, [userID])}修改群名称为“${room.name}”`)
    return asGroup(room)
  },
  addMembers(state, userID, { groupID, userIDs }) {
    const room = groupOf(state, userID, groupID)
    // Joining comes before the tip: with 40 messages, newcomers get firstSeq 41, so the tip is the
    // first message they see.
    const added = joinRoom(state, room, userIDs)
    if (added.length) addTip(state, room, userID, `${joinNames(state, [userID])}邀请${joinNames(state, added)}加入群聊`)
    return asGroup(room)
  },
  removeMembers(state, userID, { groupID, userIDs }) {
    const room = groupOf(state, userID, groupID, true)
    const removed = userIDs.filter((it) => it !== userID && room.members.has(it))
    // The removed members are told that the group is gone; as the tip follows, only those who
    // remain receive it.
    leaveRoom(state, room, removed)
    if (removed.length) addTip(state, room, userID, `${joinNames(state, removed)}被移出群聊`)
    return asGroup(room)
  },
  transferGroup(state, userID, { groupID, userID: newOwnerID }) {
    const room = groupOf(state, userID, groupID, true)
    // Keeps the owner a member of the group, as does the check in quitGroup.
    if (!room.members.has(newOwnerID)) refuse('对方不在此群聊中')
    room.ownerID = newOwnerID
    addTip(state, room, userID, `${joinNames(state, [newOwnerID])}成为新群主`)
    return asGroup(room)
  },
  quitGroup(state, userID, { groupID }) {
    const room = groupOf(state, userID, groupID)
    if (room.ownerID === userID) refuse('请先转让群主')
    leaveRoom(state, room, [userID])
    addTip(state, room, userID, `${joinNames(state, [userID])}退出了群聊`)
    return null
  },
  dismissGroup(state, userID, { groupID }) {
    const room = groupOf(state, userID, groupID, true)
    // Must run while the members are still known, as each is notified. Emptying the room also
    // makes newsFor skip its old deliveries.
    leaveRoom(state, room, [...room.members.keys()])
    state.rooms.delete(room.id)
    return null
  },
  answerApplication(state, userID, { ID, accepts }) {
    const index = state.applications.findIndex((it) => it.ID === ID && it.ownerID === userID)
    // An index of -1 reads undefined and is refused here; splice(-1, 1) would remove the last
    // application instead.
    const application = ensureFound(state.applications[index], '该申请已处理')
    state.applications.splice(index, 1)
    if (accepts) {
      const room = groupOf(state, userID, application.groupID, true)
      if (joinRoom(state, room, [application.userID]).length) addTip(state, room, userID, `${application.nick}加入了群聊`)
    }
    state.notify(userID, { at: 0, messages: [], conversations: [], applications: applicationsFor(state, userID) })
    return null
  },
  ping(state, userID) {
    signalTodos(state, userID)
    const room = state.rooms.get(directRoomId('system', userID))
    const count = countTodos(state, userID)
    // The room exists only once there have been to-dos. An unchanged count sends nothing, but the
    // first ping after the room appears does, as no equal count is stored yet.
    if (room && state.sentTodoCounts.get(userID) !== count) notifyRoom(state, room, [], [userID])
    state.sentTodoCounts.set(userID, count)
    return null
  },
}
