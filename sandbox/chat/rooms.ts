import type { Contents, Conversation, Group, GroupApplication, Message, MessageType, News } from '../../src/chat/records'
import { todos } from '../flows/todos'
import { perWorld, refuse, type Call, type World } from '../core'
import { people } from '../people'
import type { Person } from '../records'
import { picture } from '../pictures'

type StoredMessage = Omit<Message, 'conversationID' | 'nick' | 'avatar'>

/** A member's state and settings in a room. */
interface MemberState {
  firstSeq: number
  readSeq: number
  isMuted: boolean
  isPinned: boolean
}

/** A conversation of two people, or a group. */
export interface Room {
  id: string
  /** Only groups have a name and an owner. */
  name?: string
  ownerID?: string
  members: Map<string, MemberState>
  messages: StoredMessage[]
  /** No more messages can be sent. */
  isClosed?: boolean
}

/** Accounts that send messages but belong to no person. */
const services: Record<string, { name: string; avatar: string }> = {
  notice: { name: '系统消息', avatar: picture('avatar', 'user', '系统') },
  system: { name: 'system', avatar: picture('avatar', 'user', '待办') },
}

export const chatOf = perWorld((world) => ({
  epoch: crypto.randomUUID(),
  rooms: new Map<string, Room>(),
  /** By user: every new or changed message sent to them. */
  delivered: new Map<string, { room: Room; message: StoredMessage }[]>(),
  /** By user: the number of to-dos last sent to them. */
  sentTodoCounts: new Map<string, number>(),
  applications: [] as (GroupApplication & { ownerID: string })[],
  notify: (_user: string, _news: News) => {},
  /** Users who have logged in to the chat; the sandbox doesn't reply for them. */
  loggedInUsers: new Set<string>(),
  world,
}))
export type ChatState = ReturnType<typeof chatOf>

export const personOf = (world: World, userID: string): Person | undefined => people(world).persons.find(({ phone }) => phone === userID)
export const profileOf = (world: World, userID: string) => {
  const person = personOf(world, userID)
  return person ? { name: person.name, avatar: `/space/${person.logo}` } : (services[userID] ?? { name: userID, avatar: '' })
}
/** The enterprises to which both users belong; others are private. */
export function sharedCompanyNames(world: World, userID: string, viewerID: string): string[] {
  const { units, memberships } = people(world)
  const unitsOf = (user: string) => {
    const person = personOf(world, user)
    return memberships.filter((membership) => membership.person === person?.id).map(({ unit }) => unit)
  }
  const [otherUnits, viewerUnits] = [unitsOf(userID), unitsOf(viewerID)]
  return units.filter(({ id, disabled }) => !disabled && otherUnits.includes(id) && viewerUnits.includes(id)).map(({ name }) => name)
}

/** The number of to-dos, shown as unread messages of the account "system". */
export const countTodos = ({ world }: ChatState, userID: string): number =>
  todos({ world, person: personOf(world, userID), fields: {} } as unknown as Call).length

const newMemberState = (seq = 0): MemberState => ({ firstSeq: seq + 1, readSeq: seq, isMuted: false, isPinned: false })

/** Independent of the order of the users. */
export const directRoomId = (a: string, b: string): string => [a, b].sort().join('-')

export function conversationIdFor(room: Room, userID: string): string {
  if (room.name !== undefined) return `GROUP${room.id}`
  return `C2C${[...room.members.keys()].find((member) => member !== userID)}`
}

/** The room of a user's conversation; creates it if two people have never written to each other. */
export function roomOf(state: ChatState, userID: string, conversationID: string): Room {
  const [, kind, id = ''] = conversationID.match(/^(C2C|GROUP)(.+)$/) ?? []
  const room = state.rooms.get(kind === 'C2C' ? directRoomId(userID, id) : id)
  if (room?.members.has(userID)) return room
  if (kind !== 'C2C' || (!personOf(state.world, id) && !services[id]) || id === userID) return refuse('你不在此群聊中')
  return addRoom(state, directRoomId(userID, id), [userID, id])
}

export function addRoom(state: ChatState, id: string, members: string[], group: Pick<Room, 'name' | 'ownerID'> = {}): Room {
  const room: Room = { id, members: new Map(members.map((member) => [member, newMemberState()])), messages: [], ...group }
  state.rooms.set(id, room)
  return room
}

export function groupOf(state: ChatState, userID: string, groupID: string, isOwnerRequired = false): Room {
  const room = roomOf(state, userID, `GROUP${groupID}`)
  return isOwnerRequired && room.ownerID !== userID ? refuse('只有群主可以这样做') : room
}

export const asGroup = ({ id, name = '', ownerID = '', members }: Room): Group => ({
  groupID: id,
  name,
  avatar: '',
  ownerID,
  memberCount: members.size,
})

export function messageFor({ world }: ChatState, room: Room, message: StoredMessage, userID: string): Message {
  const { name: nick, avatar } = profileOf(world, message.from)
  return { ...message, conversationID: conversationIdFor(room, userID), nick, avatar } as Message
}

export function conversationFor(state: ChatState, room: Room, userID: string): Conversation {
  const { firstSeq, readSeq, isMuted, isPinned } = room.members.get(userID)!
  const conversationID = conversationIdFor(room, userID)
  const last = room.messages.at(-1)
  const unread = room.messages
    .slice(Math.max(readSeq, firstSeq - 1))
    .filter(({ from, type, isRevoked }) => from !== userID && type !== 'tip' && !isRevoked)
  const mention = `@${profileOf(state.world, userID).name}`
  const other = conversationID.slice(3)
  const { name, avatar } = profileOf(state.world, other)
  return {
    conversationID,
    type: room.name === undefined ? 'C2C' : 'GROUP',
    showName: room.name ?? name,
    avatar: room.name === undefined ? avatar : '',
    companyNames: room.name === undefined ? sharedCompanyNames(state.world, other, userID) : undefined,
    memberCount: room.name === undefined ? undefined : room.members.size,
    lastMessage: last && last.seq >= firstSeq ? messageFor(state, room, last, userID) : undefined,
    firstSeq,
    lastSeq: last?.seq ?? 0,
    unreadCount: other === 'system' ? countTodos(state, userID) : unread.length,
    isMuted,
    isPinned,
    // Some phones send text messages without a text.
    groupAtInfoList: unread.flatMap((it) =>
      it.type === 'text' && (it.payload as Partial<Contents['text']>).text?.includes(mention) ? [it.from] : [],
    ),
  }
}

/** Sends new or changed messages and the room's state to its members. */
export function notifyRoom(state: ChatState, room: Room, messages: StoredMessage[] = [], to: Iterable<string> = room.members.keys()): void {
  for (const userID of to) {
    const delivered = state.delivered.get(userID) ?? []
    state.delivered.set(userID, delivered)
    delivered.push(...messages.map((message) => ({ room, message })))
    state.notify(userID, {
      at: delivered.length,
      messages: messages.map((message) => messageFor(state, room, message, userID)),
      conversations: [conversationFor(state, room, userID)],
    })
  }
}

/** Stores and sends a message; returns the stored one if it was already sent. */
export function sendMessage<T extends MessageType>(
  state: ChatState,
  room: Room,
  from: string,
  type: T,
  payload: Contents[T],
  { ID = state.world.newId('m'), time = Date.now() } = {},
): StoredMessage {
  const existing = room.messages.findLast((message) => message.ID === ID && message.from === from)
  if (existing) return existing
  const message = { ID, type, payload, seq: room.messages.length + 1, time, from } as StoredMessage
  room.messages.push(message)
  notifyRoom(state, room, [message])
  return message
}

/** Adds a notice about a group event, in the name of the member who caused it. */
export const addTip = (state: ChatState, room: Room, by: string, text: string) => sendMessage(state, room, by, 'tip', { text })

export function joinRoom(state: ChatState, room: Room, userIDs: string[]): string[] {
  const added = [...new Set(userIDs)].filter((userID) => !room.members.has(userID))
  if (!added.every((userID) => personOf(state.world, userID))) refuse('所选人员还没有开通聊天')
  for (const userID of added) room.members.set(userID, newMemberState(room.messages.length))
  return added
}

export function leaveRoom(state: ChatState, room: Room, userIDs: string[]): void {
  for (const userID of userIDs) {
    if (!room.members.delete(userID)) continue
    const at = state.delivered.get(userID)?.length ?? 0
    state.notify(userID, { at, messages: [], conversations: [], gone: [`GROUP${room.id}`] })
  }
}

/** A user's conversations and join requests, and the messages sent to them, without the first `since` ones. */
export function newsFor(state: ChatState, userID: string, since: number): News {
  const delivered = state.delivered.get(userID) ?? []
  const ownRooms = [...state.rooms.values()].filter((room) => room.members.has(userID) && (room.messages.length || room.name !== undefined))
  return {
    at: delivered.length,
    messages: delivered
      .slice(since)
      .flatMap(({ room, message }) => (room.members.has(userID) ? [messageFor(state, room, message, userID)] : [])),
    conversations: ownRooms.map((room) => conversationFor(state, room, userID)),
    applications: applicationsFor(state, userID),
  }
}

export const applicationsFor = ({ applications }: ChatState, userID: string): GroupApplication[] =>
  applications.filter(({ ownerID }) => ownerID === userID)
