import { markRaw, shallowReactive, shallowRef, toRaw } from 'vue'
import { dEnv } from '@/edition'
import { ApiError, serverMessageOf } from '@/http/envelope'
import type { StoredFile } from '@/http/groups/others'
import { platformNow } from '@/shell/clock'
import { lengthOf, sizeOf } from '@/shell/picked-files'
import { toast } from '@/shell/notices'
import { storage } from '@/shell/storage'
import { newId, onAppState } from '@/shell/system'
import { storeFile } from '@/utils/space'
import { Archive } from './archive'
import { ChatConnection, timeoutError } from './chat-connection'
import type {
  ChatMessage,
  Contents,
  Conversation,
  GroupApplication,
  Message,
  MessageType,
  NewMessage,
  News,
  Operation,
  Operations,
} from './records'
import { MessageHistory } from './message-history'

export type * from './records'
export type { MessageHistory } from './message-history'

export interface Account {
  /** The mobile number. */
  userID: string
  name: string
  avatar: string
  /** The address for uploads. */
  files(): string
  /** The signature for the login; `isRejected`: the service has rejected the last one. */
  signature(isRejected: boolean): Promise<string>
  elsewhere(): void
}

/** Number of messages loaded at a time. */
export const pageSize = 15
/** Messages and read marks from a time without a connection are sent later, for up to so many ms. */
const offlineRetryPeriod = 3_600_000

/** The chats of one account. Each login gets a new object, so that no data reaches another account. */
export class Chat {
  readonly state = shallowReactive({
    connection: 'off' as 'off' | 'connecting' | 'ready' | 'elsewhere',
    /** Pinned ones first, then the newest. */
    conversations: [] as Conversation[],
    applications: [] as GroupApplication[],
    currentID: '',
    /** `false` behind another app: no message counts as read. */
    isInFront: true,
    /** The conversations were loaded, from the phone or from the service. */
    isLoaded: false,
  })
  readonly userID: string
  private histories = new Map<string, MessageHistory>()
  private archive?: Archive
  private connection?: ChatConnection
  /** Read only once: with a full storage, each call creates a new id. */
  private device = ''
  private hasLoggedIn = false
  private at = 0
  private epoch?: string
  private drafts = shallowReactive(new Map<string, string>())
  private removed = new Set<string>()
  private files = new Map<string, File>()
  /** Sent messages that got no response. */
  private unconfirmed = new Set<ChatMessage>()
  private initialLoad: Promise<void> = Promise.resolve()
  private stopWatching = () => {}

  constructor(private account?: Account) {
    markRaw(this)
    this.userID = account?.userID ?? ''
    if (!account) return
    this.archive = new Archive(account.userID)
    this.device = deviceId()
    this.state.connection = 'connecting'
    this.stopWatching = onAppState((active) => (this.state.isInFront = active))
    this.initialLoad = this.load().catch(console.error)
    void this.initialLoad.then(() => this.loadBeforeRemoved())
    this.connection = new ChatConnection(dEnv.CHAT_URL, {
      login: () => this.logIn(),
      news: (news) => this.applyNews(news),
      connected: (isConnected) => {
        this.state.connection = isConnected ? 'ready' : 'connecting'
        if (!isConnected) return
        this.resendUnconfirmed()
        this.loadStartedConversations()
      },
      elsewhere: () => {
        this.state.connection = 'elsewhere'
        account.elsewhere()
      },
    })
  }

  /** Logs in again after another phone has taken over the account. */
  reopen(): void {
    setChatAccount(this.account)
  }

  close(): void {
    this.stopWatching()
    this.connection?.close()
    void this.archive?.close()
    this.state.connection = 'off'
  }

  // Conversations

  find(conversationID: string): Conversation | undefined {
    return this.state.conversations.find((it) => it.conversationID === conversationID)
  }

  get current(): Conversation | undefined {
    return this.find(this.state.currentID)
  }

  /** Selects the current conversation; an empty id for none. */
  switchTo(conversationID: string): void {
    this.state.currentID = conversationID
  }

  /** The newest message, even if it is not sent yet. */
  lastOf({ conversationID, lastMessage }: Conversation): Message | ChatMessage | undefined {
    const last = this.historyOf(conversationID).state.messages.at(-1)
    // After a restart, the history may lack messages that have arrived since.
    const isUnsentNewest = last?.seq === 0 && (last.after ?? Infinity) >= (lastMessage?.seq ?? 0)
    return isUnsentNewest || (lastMessage && this.removed.has(lastMessage.ID)) ? last : lastMessage
  }

  /** The conversation with this id, even if it has no messages yet. */
  async findOrLoadConversation(conversationID: string): Promise<Conversation> {
    const known = this.find(conversationID)
    if (known) return known
    const conversation = await this.ask('conversation', { conversationID })
    if (!this.find(conversationID)) this.updateConversations([conversation])
    return conversation
  }

  /**
   * The service lists no conversations without messages. Those with a draft or an unsent message are loaded, so that they stay in the list.
   */
  private loadStartedConversations(): void {
    const unsent = [...this.histories.values()].filter(({ state }) => state.messages.some(({ seq }) => !seq))
    const withDraft = [...this.drafts.keys()].filter((conversationID) => this.draftOf(conversationID))
    const startedIds = [...withDraft, ...unsent.map(({ conversationID }) => conversationID)]
    for (const conversationID of new Set(startedIds)) this.findOrLoadConversation(conversationID).catch(() => {})
  }

  async markAsRead(conversationID: string): Promise<void> {
    const conversation = this.find(conversationID)
    if (!conversation?.unreadCount && !conversation?.groupAtInfoList.length) return
    this.updateConversations([{ ...conversation, unreadCount: 0, groupAtInfoList: [] }])
    const options = { isRepeatable: true, timeout: offlineRetryPeriod }
    await this.ask('read', { conversationID, seq: conversation.lastSeq }, options).catch(() => {})
  }

  draftOf(conversationID: string): string {
    return this.drafts.get(conversationID) ?? ''
  }

  keepDraft(conversationID: string, text: string): void {
    if (text === this.drafts.get(conversationID)) return
    // Also an empty one: the stored drafts may not be loaded yet.
    this.drafts.set(conversationID, text)
    this.archive?.keepDraft(conversationID, text)
  }

  // Messages

  /** The messages of a conversation; `loadOlder` loads them. */
  historyOf(conversationID: string): MessageHistory {
    const history = this.histories.get(conversationID) ?? new MessageHistory(conversationID, this.userID)
    this.histories.set(conversationID, history)
    return history
  }

  /** Loads the messages before the displayed ones, from the phone if they are stored without a gap. */
  async loadOlder(conversationID: string): Promise<void> {
    const history = this.historyOf(conversationID)
    const { state, firstSeq } = history
    if (state.isLoading || state.isCompleted) return
    // Without a login, there is no response.
    if (!this.account) return void (state.isCompleted = true)
    state.isLoading = true
    state.failure = undefined
    try {
      await this.initialLoad
      const conversation = await this.findOrLoadConversation(conversationID)
      const before = firstSeq ?? conversation.lastSeq + 1
      // From now on, new messages are added.
      if (firstSeq === undefined) history.markLoadedFrom(before)
      const found = before > conversation.firstSeq ? await this.loadBefore(conversation, before) : []
      // If the user has closed the conversation meanwhile, only its newest messages were kept.
      if (firstSeq === undefined || firstSeq === history.firstSeq) {
        history.add(found.filter(({ ID }) => !this.removed.has(ID)))
        if (found.length) history.markLoadedFrom(found[0]!.seq)
        state.isCompleted = !found.length || found[0]!.seq <= conversation.firstSeq
      }
    } catch (failure) {
      state.failure = failure
    }
    state.isLoading = false
  }

  sendText(conversationID: string, text: string): ChatMessage {
    return this.send(conversationID, 'text', { text })
  }

  async sendImage(conversationID: string, file: File, local: string): Promise<ChatMessage> {
    return this.send(conversationID, 'image', { url: '', ...(await sizeOf(local)) }, { file, local })
  }

  sendVideo(conversationID: string, file: File, local: string): ChatMessage {
    return this.send(conversationID, 'video', { url: '', snapshotUrl: '' }, { file, local })
  }

  /** `duration` in ms; by default, it is read from the recording. */
  async sendAudio(conversationID: string, file: File, local: string, duration?: number): Promise<ChatMessage> {
    const second = Math.max(1, Math.round(duration ? duration / 1000 : await lengthOf(local)))
    return this.send(conversationID, 'audio', { url: '', second }, { file, local })
  }

  sendFile(conversationID: string, file: File): ChatMessage {
    const payload = spaceFile({ fileName: file.name, fileType: file.name.split('.').at(-1), fileSize: file.size })
    return this.send(conversationID, 'custom', payload, { file })
  }

  /** Sends a failed message again with the same `ID`: the service stores it only once. */
  resend(message: ChatMessage): void {
    if (message.status === 'fail') void this.deliver(message)
  }

  private resendUnconfirmed(): void {
    const messages = [...this.unconfirmed]
    this.unconfirmed.clear()
    for (const message of messages) if (platformNow() - message.time < offlineRetryPeriod) this.resend(message)
  }

  /** Recalls a message for everyone. */
  async revoke({ conversationID, ID }: ChatMessage): Promise<void> {
    await this.ask('revoke', { conversationID, ID }, { isRepeatable: true })
  }

  /** Removes a message from this phone. */
  remove({ conversationID, ID }: ChatMessage): void {
    const history = this.historyOf(conversationID)
    this.removed.add(ID)
    this.files.delete(ID)
    this.unconfirmed.delete(history.find(ID)!)
    this.archive?.remove(ID)
    history.remove(ID)
    this.updateConversations()
  }

  // Groups and other operations of the service

  /** Rejects with a message for the user. `isRepeatable`: sent again if the connection breaks. */
  ask<O extends Operation>(
    op: O,
    data: Operations[O][0],
    options?: { isRepeatable?: boolean; timeout?: number },
  ): Promise<Operations[O][1]> {
    return this.connection?.ask(op, data, options) ?? Promise.reject(timeoutError())
  }

  /** Calls with the same `ID` create only one group, after several taps or a lost response. */
  createGroup(userIDs: string[], name = '', ID = newId()): Promise<Operations['createGroup'][1]> {
    return this.ask('createGroup', { ID, name, userIDs }, { isRepeatable: true })
  }

  private send<T extends MessageType>(
    conversationID: string,
    type: T,
    payload: Contents[T],
    { file, local }: { file?: File; local?: string } = {},
  ): ChatMessage {
    const { userID, account } = this
    const ID = newId()
    const after = this.find(conversationID)?.lastSeq ?? 0
    const { name: nick = '', avatar = '' } = account ?? {}
    const fields = { ID, conversationID, type, payload, seq: 0, time: platformNow(), from: userID, nick, avatar, after, local }
    if (file) this.files.set(ID, file)
    const history = this.historyOf(conversationID)
    history.add([{ ...fields, flow: 'out', status: 'sending', progress: file ? 0 : 1 } as ChatMessage])
    const message = history.find(ID)!
    this.updateConversations()
    void this.deliver(message)
    return message
  }

  private async deliver(message: ChatMessage): Promise<void> {
    const { ID, conversationID, type } = message
    message.status = 'sending'
    this.keepUnsent(message)
    try {
      // Without a file, the message is sent at once, which keeps the order.
      if (this.files.has(ID)) await this.upload(message)
      const { payload } = toRaw(message)
      const stored = await this.ask('send', { ID, conversationID, type, payload } as NewMessage, { isRepeatable: true })
      this.addStoredMessages([stored])
    } catch (failure) {
      // The message may have arrived as news in the meantime.
      if (message.seq) return
      message.status = 'fail'
      if (failure instanceof ApiError && failure.hasNoResponse) this.unconfirmed.add(message)
      this.keepUnsent(message)
      // After a logout, the next user must not see this.
      if (this.state.connection !== 'off') toast(serverMessageOf(failure))
    }
  }

  private async upload(message: ChatMessage): Promise<void> {
    const file = this.files.get(message.ID)!
    message.progress = 0
    const { code, msg, data, isLost } = await storeFile({
      url: this.account!.files(),
      file,
      onProgress: (percent) => (message.progress = Math.min(0.99, percent / 100)),
    })
    if (code !== 0) throw new ApiError({ code: isLost ? undefined : code, msg: message.type === 'custom' ? '上传失败' : msg })
    message.progress = 1
    Object.assign(message.payload, message.type === 'custom' ? spaceFile(data[0]!) : { url: `/space/${data[0]!.id}` })
    this.files.delete(message.ID)
    this.keepUnsent(message)
  }

  private keepUnsent(message: ChatMessage): void {
    const { local: _, ...record } = toRaw(message)
    this.archive?.keepUnsent(message.ID, { message: record as ChatMessage, file: this.files.get(message.ID) })
  }

  private async loadBefore({ conversationID, firstSeq }: Conversation, seq: number): Promise<Message[]> {
    const storedMessages = (await this.archive?.findBefore(conversationID, seq, pageSize)) ?? []
    if (storedMessages.length === pageSize || storedMessages[0]?.seq === firstSeq) return storedMessages
    try {
      // Without a connection, the stored messages appear after 10 s.
      const options = { isRepeatable: true, timeout: 10_000 }
      const messages = await this.ask('older', { conversationID, before: seq, count: pageSize }, options)
      this.archive?.keepMessages(messages)
      return messages.length > storedMessages.length ? messages : storedMessages
    } catch (failure) {
      if (storedMessages.length) return storedMessages
      throw failure
    }
  }

  private async load(): Promise<void> {
    const { syncState, unsent, drafts, removed } = await this.archive!.load()
    for (const [conversationID, text] of drafts) if (!this.drafts.has(conversationID)) this.drafts.set(conversationID, text)
    for (const ID of removed) this.removed.add(ID)
    for (const { message, file } of unsent) {
      if (file) this.files.set(message.ID, file)
      const local = file && URL.createObjectURL(file)
      // The app ended before it was sent.
      this.historyOf(message.conversationID).add([{ ...message, status: 'fail', local }])
    }
    if (!syncState) return
    this.at = syncState.at
    this.epoch = syncState.epoch
    this.state.applications = syncState.applications
    this.updateConversations(syncState.conversations)
    this.state.isLoaded = true
  }

  /** If the newest message was removed on this phone, loads the one before it. */
  private async loadBeforeRemoved(): Promise<void> {
    const hidden = this.state.conversations.filter(({ lastMessage }) => lastMessage && this.removed.has(lastMessage.ID))
    await Promise.all(hidden.map(({ conversationID }) => this.loadOlder(conversationID)))
    if (hidden.length) this.updateConversations()
  }

  private async logIn(): Promise<void> {
    await this.initialLoad
    const { userID, signature } = this.account!
    const sendLogin = async (isRejected: boolean) => {
      const userSig = await signature(isRejected)
      const { device, at: since, epoch, hasLoggedIn: goesOn } = this
      return this.connection!.ask('login', { userID, userSig, device, since, epoch, goesOn })
    }
    const { epoch, ...news } = await sendLogin(false).catch((failure) => {
      if (serverMessageOf(failure)) return sendLogin(true)
      throw failure
    })
    this.hasLoggedIn = true
    if (this.epoch && this.epoch !== epoch) {
      this.at = 0
      this.histories.forEach((history) => history.clear())
      await this.archive?.clearExceptDrafts()
    }
    this.epoch = epoch
    // The service doesn't list a conversation without messages, but its page may be open.
    this.state.conversations = this.state.conversations.filter(({ type, lastSeq }) => type === 'C2C' && !lastSeq)
    this.applyNews(news)
    this.state.isLoaded = true
  }

  private applyNews({ at, messages, conversations, gone: removedIds = [], applications }: News): void {
    this.at = Math.max(at, this.at)
    this.updateConversations(conversations, removedIds)
    if (applications) this.state.applications = applications
    this.addStoredMessages(messages)
    const { conversations: all, applications: allApplications } = this.state
    this.archive?.keep({ at: this.at, epoch: this.epoch, conversations: all, applications: allApplications }, messages)
  }

  private addStoredMessages(messages: Message[]): void {
    for (const message of messages) {
      if (this.removed.has(message.ID)) continue
      const history = this.histories.get(message.conversationID)
      // Earlier ones are added when their page is loaded.
      if (history && (history.find(message.ID) || message.seq >= (history.firstSeq ?? Infinity))) history.add([message])
      if (message.from === this.userID) this.archive?.keepUnsent(message.ID)
    }
  }

  private updateConversations(changed: Conversation[] = [], removedIds: string[] = []): void {
    const unchanged = this.state.conversations.filter(
      ({ conversationID }) => !removedIds.includes(conversationID) && !changed.some((it) => it.conversationID === conversationID),
    )
    const lastTimeOf = (it: Conversation) => this.lastOf(it)?.time ?? 0
    this.state.conversations = [...unchanged, ...changed].sort(
      (a, b) => Number(b.isPinned) - Number(a.isPinned) || lastTimeOf(b) - lastTimeOf(a),
    )
  }
}

const spaceFile = ({ id, fileName, fileType, fileSize }: Partial<StoredFile>): Contents['custom'] => ({
  data: 'kolt-file',
  description: fileName,
  extension: JSON.stringify({ id, fileName, fileType, fileSize }),
})

/** Tabs of one browser count as one phone. */
function deviceId(): string {
  const storedId = storage.get<string>('chatDevice')
  if (storedId) return storedId
  const createdId = newId()
  storage.set('chatDevice', createdId)
  return createdId
}

const currentChat = shallowRef(new Chat())

/** The chats of the logged-in user; reactive. */
export const useChat = (): Chat => currentChat.value

export function setChatAccount(account?: Account): void {
  currentChat.value.close()
  currentChat.value = new Chat(account)
}
