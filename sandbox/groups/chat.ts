import type { Contents, MessageType } from '../../src/chat/records'
import { addLongConversation } from '../chat/sample'
import { applicationsFor, joinRoom, addTip, roomOf, notifyRoom, sendMessage, type Room } from '../chat/rooms'
import { operations } from '../chat/service'
import { disconnectChat, faults, moveToDevice, stateOf, type ChatFault } from '../chat/socket'
import { ensureFound, refuse, type Controls, type World } from '../core'
import { personNamed } from '../people'

/** The room in which `as` acts, and their phone number: the group with this name, or the conversation with `to`. */
function roomAndPhone(world: World, { as, to, group }: Record<string, string>): [Room, string] {
  const state = stateOf(world)
  const { phone } = personNamed(world, as)
  const groupId = group && ensureFound([...state.rooms.values()].find(({ name }) => name === group)).id
  return [roomOf(state, phone, groupId ? `GROUP${groupId}` : `C2C${personNamed(world, to).phone}`), phone]
}

/** Acts as a colleague in the chat: `{ as: '王强', to: '李敏', does: 'write', text: '…' }`, or with a `group` name instead of `to`. */
const colleagueActions: Record<string, (world: World, data: Record<string, string>) => unknown> = {
  write(world, data) {
    const [room, from] = roomAndPhone(world, data)
    return sendMessage(stateOf(world), room, from, 'text', { text: data.text ?? '你好' } satisfies Contents['text']).ID
  },
  /** Sends a message of any type and content. */
  send(world, data) {
    const [room, from] = roomAndPhone(world, data)
    return sendMessage(stateOf(world), room, from, data.type as MessageType, (data.payload ?? {}) as never).ID
  },
  /** Revokes the colleague's last message. */
  revoke(world, data) {
    const [room, from] = roomAndPhone(world, data)
    const message = ensureFound(room.messages.findLast((it) => it.from === from))
    message.isRevoked = true
    notifyRoom(stateOf(world), room, [message])
  },
  rename(world, data) {
    const [room, from] = roomAndPhone(world, data)
    operations.renameGroup(stateOf(world), from, { groupID: room.id, name: data.name ?? '' })
  },
  invite(world, data) {
    const [room, from] = roomAndPhone(world, data)
    const { phone, name } = personNamed(world, data.whom)
    joinRoom(stateOf(world), room, [phone])
    addTip(stateOf(world), room, from, `${data.as}邀请${name}加入群聊`)
  },
  /** Asks the owner of a group for permission to join. */
  apply(world, { as, group, text = '' }) {
    const state = stateOf(world)
    const { id, ownerID = '' } = ensureFound([...state.rooms.values()].find(({ name }) => name === group))
    const { phone, name } = personNamed(world, as)
    const application = {
      ID: world.newId('a'),
      groupID: id,
      applicationType: 0,
      applicant: phone,
      userID: phone,
      nick: name,
      text,
      ownerID,
    } as const
    state.applications.push(application)
    state.notify(ownerID, { at: 0, messages: [], conversations: [], applications: applicationsFor(state, ownerID) })
  },
}

export const controls = {
  chat: (world, data) => (colleagueActions[data.does ?? 'write'] ?? refuse(`不会：${data.does}`))(world, data),
  /** Breaks the connection of the next `op` request ("send", "older" …), before or after it was handled. */
  chatFault: (world, data) => void faults(world).push(data as unknown as ChatFault),
  chatCut: (world, { name }) => disconnectChat(world, personNamed(world, name).phone),
  /** Moves a person's account to another phone. */
  chatElsewhere: (world, { name }) => moveToDevice(world, personNamed(world, name).phone, 'another'),
  /** `/kolt_rest/test/longChat` gives 李敏 10,000 messages with 周岚. */
  longChat: (world, { as = '李敏', to = '周岚', count = '10000' }) => addLongConversation(stateOf(world), as, to, Number(count)),
} satisfies Controls
