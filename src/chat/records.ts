/** What a message holds, by its type. Addresses are those of `addressOf`. */
export interface Contents {
  text: { text: string }
  image: { url: string; width: number; height: number }
  video: { url: string; snapshotUrl: string }
  /** `second`: its length. */
  audio: { url: string; second: number }
  file: { url: string; name: string; size: number }
  /** `data` is its kind, `extension` JSON text. */
  custom: { data: string; description?: string; extension?: string }
  /** What has happened in a group. */
  tip: { text: string }
}
export type MessageType = keyof Contents

/** A message as the service delivers it and the phone keeps it. Its `ID` comes from the phone that has written it: the service stores none twice. */
interface MessageOf<T extends MessageType> {
  ID: string
  /** As its reader sees it: "C2C" and the other's user id, "GROUP" and the group id. */
  conversationID: string
  type: T
  payload: Contents[T]
  /** Its place in the conversation, counted without gaps; 0 until the service has stored it. */
  seq: number
  /** Milliseconds since the epoch. */
  time: number
  /** A user id is a mobile number. */
  from: string
  nick: string
  avatar: string
  isRevoked?: boolean
}
export type Message = { [T in MessageType]: MessageOf<T> }[MessageType]

/** What a phone tells of a message that it sends; the service knows the rest. */
export type NewMessage = { [T in MessageType]: Pick<MessageOf<T>, 'ID' | 'conversationID' | 'type' | 'payload'> }[MessageType]

/** A message as pages draw it. */
export type ChatMessage = Message & {
  flow: 'in' | 'out'
  status: 'sending' | 'success' | 'fail'
  /** Of the upload, from 0 to 1. */
  progress: number
  /** Removed on this phone. */
  isDeleted?: boolean
  /** What was picked or recorded here, as an address that lasts while the app runs. */
  local?: string
  /** A message that is not stored yet stands behind the one with this `seq`. */
  after?: number
}

export interface Conversation {
  conversationID: string
  type: 'C2C' | 'GROUP'
  showName: string
  avatar: string
  /** The enterprises that the user shares with the other person. */
  companyNames?: string[]
  /** Of a group. */
  memberCount?: number
  lastMessage?: Message
  /** The places of the first message that the user may read and of the newest one. */
  firstSeq: number
  lastSeq: number
  unreadCount: number
  isMuted: boolean
  isPinned: boolean
  /** Who has mentioned the user in what he has not read. */
  groupAtInfoList: string[]
}

export interface Group {
  groupID: string
  name: string
  avatar: string
  ownerID: string
  memberCount: number
}

export interface Member {
  userID: string
  nick: string
  avatar: string
  /** The enterprises that the user shares with him. */
  companyNames: string[]
  role: 'owner' | 'member'
}

/** Somebody wants to join a group; its owner decides. */
export interface GroupApplication {
  ID: string
  groupID: string
  /** 0: asked himself; 2: `userID` was invited by `applicant`. */
  applicationType: 0 | 2
  applicant: string
  userID: string
  nick: string
  text: string
}

/** What has changed for a user since the last news, in the order in which it happened. */
export interface News {
  /** Counts the messages that the service has told this user. */
  at: number
  /** New and changed ones. */
  messages: Message[]
  conversations: Conversation[]
  /** Conversations that are over for him. */
  gone?: string[]
  applications?: GroupApplication[]
}

/** What the service does when asked, by name: [what it is given, what it answers]. */
export interface Operations {
  /** `isRepeatedTap`: its connection was broken. If another phone has the account since, it stays there, and this one is told `elsewhere`. */
  login: [{ userID: string; userSig: string; device: string; since: number; epoch?: string; goesOn?: boolean }, News & { epoch: string }]
  send: [NewMessage, Message]
  /** The messages before a place, oldest first. */
  older: [{ conversationID: string; before: number; count: number }, Message[]]
  /** `seq`: the newest message that was seen. */
  read: [{ conversationID: string; seq: number }, null]
  revoke: [{ conversationID: string; ID: string }, null]
  arrange: [{ conversationID: string; isMuted?: boolean; isPinned?: boolean }, null]
  conversation: [{ conversationID: string }, Conversation]
  groups: [null, Group[]]
  group: [{ groupID: string }, Group]
  members: [{ groupID: string }, Member[]]
  createGroup: [{ ID: string; name: string; userIDs: string[] }, Group]
  renameGroup: [{ groupID: string; name: string }, Group]
  addMembers: [{ groupID: string; userIDs: string[] }, Group]
  removeMembers: [{ groupID: string; userIDs: string[] }, Group]
  transferGroup: [{ groupID: string; userID: string }, Group]
  quitGroup: [{ groupID: string }, null]
  dismissGroup: [{ groupID: string }, null]
  answerApplication: [{ ID: string; accepts: boolean }, null]
  ping: [null, null]
}
export type Operation = keyof Operations

/** Sent by the phone, and what the service says: an answer, or news by itself. */
export interface ChatRequest {
  id: number
  op: Operation
  data: unknown
}
export type ServerMessage = { id: number; data: unknown } | { id: number; refusal: string } | { news: News } | { elsewhere: true }
