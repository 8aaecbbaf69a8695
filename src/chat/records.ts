/** The content of a message by type. `addressOf` resolves its addresses. */
export interface Contents {
  text: { text: string }
  image: { url: string; width: number; height: number }
  video: { url: string; snapshotUrl: string }
  /** `second`: the length in seconds. */
  audio: { url: string; second: number }
  file: { url: string; name: string; size: number }
  /** With "kolt-file" as `data`, a file that `extension` describes as JSON; otherwise, `data` is a card as JSON. */
  custom: { data: string; description?: string; extension?: string }
  /** An event in a group. */
  tip: { text: string }
}
export type MessageType = keyof Contents

/**
 * A message as sent by the service and stored on the phone. The author's phone creates the `ID`, so that the service stores no message
 * twice.
 */
interface MessageOf<T extends MessageType> {
  ID: string
  /** As seen by the reader: "C2C" and the other person's user id, or "GROUP" and the group id. */
  conversationID: string
  type: T
  payload: Contents[T]
  /** Its number in the conversation, without gaps; 0 until the service has stored it. */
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

/** The fields that a phone sends; the service adds the others. */
export type NewMessage = { [T in MessageType]: Pick<MessageOf<T>, 'ID' | 'conversationID' | 'type' | 'payload'> }[MessageType]

/** A message with its state on this phone. */
export type ChatMessage = Message & {
  flow: 'in' | 'out'
  status: 'sending' | 'success' | 'fail'
  /** Progress of the upload, from 0 to 1. */
  progress: number
  /** Removed on this phone. */
  isDeleted?: boolean
  /** The selected or recorded file, as an address that is valid until the app ends. */
  local?: string
  /** For an unsent message: the `seq` of the message before it. */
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
  /** The `seq` of the first message that the user may read, and of the newest one. */
  firstSeq: number
  lastSeq: number
  unreadCount: number
  isMuted: boolean
  isPinned: boolean
  /** Who has mentioned the user in unread messages. */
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
  /** The enterprises that the user shares with this member. */
  companyNames: string[]
  role: 'owner' | 'member'
}

/** A request to join a group; its owner decides. */
export interface GroupApplication {
  ID: string
  groupID: string
  /** 0: `userID` asks to join; 2: `applicant` has invited `userID`. */
  applicationType: 0 | 2
  applicant: string
  userID: string
  nick: string
  text: string
}

/** What has changed for a user since the last news, in order. */
export interface News {
  /** How many messages the service has sent to this user. */
  at: number
  /** New and changed ones. */
  messages: Message[]
  conversations: Conversation[]
  /** Conversations that the user no longer has. */
  gone?: string[]
  applications?: GroupApplication[]
}

/** The operations of the service: [request, response]. */
export interface Operations {
  /** `goesOn`: reconnects. If another phone has taken over the account since, it keeps it, and this one receives `elsewhere`. */
  login: [{ userID: string; userSig: string; device: string; since: number; epoch?: string; goesOn?: boolean }, News & { epoch: string }]
  send: [NewMessage, Message]
  /** The messages before the given `seq`, oldest first. */
  older: [{ conversationID: string; before: number; count: number }, Message[]]
  /** `seq`: the newest message that was read. */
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

/** A request of the phone. The service sends responses, and news without a request. */
export interface ChatRequest {
  id: number
  op: Operation
  data: unknown
}
export type ServerMessage = { id: number; data: unknown } | { id: number; refusal: string } | { news: News } | { elsewhere: true }
