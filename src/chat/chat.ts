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
  /** Where files are uploaded to. */
  files(): string
  /** Proves to the service who asks; asked for anew when it does not count any more. */
  signature(isOld: boolean): Promise<string>
  elsewhere(): void
}

/** So many messages are loaded at a time. */
export const pageSize = 15
/** What was read or written in a tunnel counts after it, for so many ms. */
const offlineRetryPeriod = 3_600_000

/** The chats of one account. Another login gets an object of its own, so that nothing of the first one can reach it. */
export class Chat {
  readonly state = shallowReactive({
    connection: 'off' as 'off' | 'connecting' | 'ready' | 'elsewhere',
    /** Pinned ones first, then the newest. */
    conversations: [] as Conversation[],
    applications: [] as GroupApplication[],
    currentID: '',
    /** Nobody reads behind another app. */
    isInFront: true,
    /** What lies on the phone, or else on the service, has been read. */
    isLoaded: false,
  })
  readonly userID: string
  private histories = new Map<string, MessageHistory>()
  private archive?: Archive
  private connection?: ChatConnection
  /** Asked for once: a full storage makes a new one each time. */
  private device = ''
  private hasLoggedIn = false
  private at = 0
  private epoch?: string
  private drafts = shallowReactive(new Map<string, string>())
  private removed = new Set<string>()
  private files = new Map<string, File>()
  /** Written here, and nobody has answered. */
  private unconfirmed = new Set<ChatMessage>()
  private loaded: Promise<void> = Promise.resolve()
  private stopWatching = () => {}

  constructor(private account?: Account) {
    markRaw(this)
    this.userID = account?.userID ?? ''
    if (!account) return
    this.archive = new Archive(account.userID)
    this.device = deviceId()
    this.state.connection = 'connecting'
    this.stopWatching = onAppState((active) => (this.state.isInFront = active))
    this.loaded = this.load().catch(console.error)
    void this.loaded.then(() => this.loadBeforeRemoved())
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

  /** Takes the account back from the other phone. */
  reopen(): void {
    openChat(this.account)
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

  /** Makes a conversation the current one, or none. */
  switchTo(conversationID: string): void {
    this.state.currentID = conversationID
  }

  /** What was said last, also when it is not sent yet. */
  lastOf({ conversationID, lastMessage }: Conversation): Message | ChatMessage | undefined {
    const last = this.historyOf(conversationID).state.messages.at(-1)
    return last?.seq === 0 || (lastMessage && this.removed.has(lastMessage.ID)) ? last : lastMessage
  }

  /** A conversation to write in, also with somebody who has not been written to yet. */
  async findOrLoadConversation(conversationID: string): Promise<Conversation> {
    const known = this.find(conversationID)
    if (known) return known
    const conversation = await this.ask('conversation', { conversationID })
    if (!this.find(conversationID)) this.updateConversations([conversation])
    return conversation
  }

  /** The service names no conversation in which nothing was said yet; where the user has begun to write, it stays in the list. */
  private loadStartedConversations(): void {
    const unsent = [...this.histories.values()].filter(({ state }) => state.messages.some(({ seq }) => !seq))
    const written = [...this.drafts.keys()].filter((conversationID) => this.draftOf(conversationID))
    const begun = [...written, ...unsent.map(({ conversationID }) => conversationID)]
    for (const conversationID of new Set(begun)) this.findOrLoadConversation(conversationID).catch(() => {})
  }

  async read(conversationID: string): Promise<void> {
    const conversation = this.find(conversationID)
    if (!conversation?.unreadCount && !conversation?.groupAtInfoList.length) return
    this.updateConversations([{ ...conversation, unreadCount: 0, groupAtInfoList: [] }])
    const options = { isRepeatable: true, patience: offlineRetryPeriod }
    await this.ask('read', { conversationID, seq: conversation.lastSeq }, options).catch(() => {})
  }

  draftOf(conversationID: string): string {
    return this.drafts.get(conversationID) ?? ''
  }

  keepDraft(conversationID: string, text: string): void {
    if (text === this.drafts.get(conversationID)) return
    // An empty one, too: what lies on the phone may not have been read yet.
    this.drafts.set(conversationID, text)
    this.archive?.keepDraft(conversationID, text)
  }

  // Messages

  /** The messages of a conversation; `older` loads them. */
  historyOf(conversationID: string): MessageHistory {
    const history = this.histories.get(conversationID) ?? new MessageHistory(conversationID, this.userID)
    this.histories.set(conversationID, history)
    return history
  }

  /** Loads the messages before those that are shown, from this phone as far as they lie here. */
  async older(conversationID: string): Promise<void> {
    const history = this.historyOf(conversationID)
    const { state, firstSeq } = history
    if (state.isLoading || state.isCompleted) return
    // Nobody is logged in, and nobody answers.
    if (!this.account) return void (state.isCompleted = true)
    state.isLoading = true
    state.failure = undefined
    try {
      await this.loaded
      const conversation = await this.findOrLoadConversation(conversationID)
      const before = firstSeq ?? conversation.lastSeq + 1
      // What is told from now on follows without a gap.
      if (firstSeq === undefined) history.markLoadedFrom(before)
      const found = before > conversation.firstSeq ? await this.before(conversation, before) : []
      // Whoever has left the conversation meanwhile finds it with its newest messages only.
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

  /** `duration` in ms; without one the recording itself tells. */
  async sendAudio(conversationID: string, file: File, local: string, duration?: number): Promise<ChatMessage> {
    const second = Math.max(1, Math.round(duration ? duration / 1000 : await lengthOf(local)))
    return this.send(conversationID, 'audio', { url: '', second }, { file, local })
  }

  sendFile(conversationID: string, file: File): ChatMessage {
    const payload = spaceFile({ fileName: file.name, fileType: file.name.split('.').at(-1), fileSize: file.size })
    return this.send(conversationID, 'custom', payload, { file })
  }

  /** Sends a message that has failed once more, as the same one: the service stores it only once. */
  resend(message: ChatMessage): void {
    if (message.status === 'fail') void this.deliver(message)
  }

  private resendUnconfirmed(): void {
    const messages = [...this.unconfirmed]
    this.unconfirmed.clear()
    for (const message of messages) if (platformNow() - message.time < offlineRetryPeriod) this.resend(message)
  }

  /** Takes back a message for everybody. */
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

  // Groups, and whatever else the service does

  /** Rejects with words for the user. `isRepeatable`: asked again when the connection breaks meanwhile. */
  ask<O extends Operation>(
    op: O,
    data: Operations[O][0],
    options?: { isRepeatable?: boolean; patience?: number },
  ): Promise<Operations[O][1]> {
    return this.connection?.ask(op, data, options) ?? Promise.reject(timeoutError())
  }

  /** Several taps, or one whose answer was lost, make one group when they give the same `ID`. */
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
    const made = { ID, conversationID, type, payload, seq: 0, time: platformNow(), from: userID, nick, avatar, after, local }
    if (file) this.files.set(ID, file)
    const history = this.historyOf(conversationID)
    history.add([{ ...made, flow: 'out', status: 'sending', progress: file ? 0 : 1 } as ChatMessage])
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
      // What waits for nothing goes out at once, in its order.
      if (this.files.has(ID)) await this.upload(message)
      const { payload } = toRaw(message)
      const stored = await this.ask('send', { ID, conversationID, type, payload } as NewMessage, { isRepeatable: true })
      this.addStoredMessages([stored])
    } catch (failure) {
      // The news may have told meanwhile that it arrived.
      if (message.seq) return
      message.status = 'fail'
      if (failure instanceof ApiError && failure.hasNoResponse) this.unconfirmed.add(message)
      this.keepUnsent(message)
      // Whoever logs in next has nothing to do with it.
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

  private async before({ conversationID, firstSeq }: Conversation, seq: number): Promise<Message[]> {
    const kept = (await this.archive?.before(conversationID, seq, pageSize)) ?? []
    if (kept.length === pageSize || kept[0]?.seq === firstSeq) return kept
    try {
      // Without a connection nobody waits longer for what lies here.
      const options = { isRepeatable: true, patience: 10_000 }
      const messages = await this.ask('older', { conversationID, before: seq, count: pageSize }, options)
      this.archive?.keepMessages(messages)
      return messages.length > kept.length ? messages : kept
    } catch (failure) {
      if (kept.length) return kept
      throw failure
    }
  }

  private async load(): Promise<void> {
    const { standing, unsent, drafts, removed } = await this.archive!.load()
    for (const [conversationID, text] of drafts) if (!this.drafts.has(conversationID)) this.drafts.set(conversationID, text)
    for (const ID of removed) this.removed.add(ID)
    for (const { message, file } of unsent) {
      if (file) this.files.set(message.ID, file)
      const local = file && URL.createObjectURL(file)
      // It was on its way when the app ended.
      this.historyOf(message.conversationID).add([{ ...message, status: 'fail', local }])
    }
    if (!standing) return
    this.at = standing.at
    this.epoch = standing.epoch
    this.state.applications = standing.applications
    this.updateConversations(standing.conversations)
    this.state.isLoaded = true
  }

  /** Where the newest message was removed on this phone, the one before it is shown. */
  private async loadBeforeRemoved(): Promise<void> {
    const hidden = this.state.conversations.filter(({ lastMessage }) => lastMessage && this.removed.has(lastMessage.ID))
    await Promise.all(hidden.map(({ conversationID }) => this.older(conversationID)))
    if (hidden.length) this.updateConversations()
  }

  private async logIn(): Promise<void> {
    await this.loaded
    const { userID, signature } = this.account!
    const log = async (isOld: boolean) => {
      const userSig = await signature(isOld)
      const { device, at: since, epoch, hasLoggedIn: goesOn } = this
      return this.connection!.ask('login', { userID, userSig, device, since, epoch, goesOn })
    }
    const { epoch, ...news } = await log(false).catch((failure) => {
      if (serverMessageOf(failure)) return log(true)
      throw failure
    })
    this.hasLoggedIn = true
    if (this.epoch && this.epoch !== epoch) {
      this.at = 0
      this.histories.forEach((history) => history.clear())
      await this.archive?.empty()
    }
    this.epoch = epoch
    this.state.conversations = []
    this.applyNews(news)
    this.state.isLoaded = true
  }

  private applyNews({ at, messages, conversations, gone = [], applications }: News): void {
    this.at = Math.max(at, this.at)
    this.updateConversations(conversations, gone)
    if (applications) this.state.applications = applications
    this.addStoredMessages(messages)
    const { conversations: all, applications: open } = this.state
    this.archive?.keep({ at: this.at, epoch: this.epoch, conversations: all, applications: open }, messages)
  }

  /** Messages that the service has stored. */
  private addStoredMessages(messages: Message[]): void {
    for (const message of messages) {
      if (this.removed.has(message.ID)) continue
      const history = this.histories.get(message.conversationID)
      // Whatever lies before is shown when its page is loaded.
      if (history && (history.find(message.ID) || message.seq >= (history.firstSeq ?? Infinity))) history.add([message])
      if (message.from === this.userID) this.archive?.keepUnsent(message.ID)
    }
  }

  private updateConversations(changed: Conversation[] = [], gone: string[] = []): void {
    const rest = this.state.conversations.filter(
      ({ conversationID }) => !gone.includes(conversationID) && !changed.some((it) => it.conversationID === conversationID),
    )
    const time = (it: Conversation) => this.lastOf(it)?.time ?? 0
    this.state.conversations = [...rest, ...changed].sort((a, b) => Number(b.isPinned) - Number(a.isPinned) || time(b) - time(a))
  }
}

const spaceFile = ({ id, fileName, fileType, fileSize }: Partial<StoredFile>): Contents['custom'] => ({
  data: 'kolt-file',
  description: fileName,
  extension: JSON.stringify({ id, fileName, fileType, fileSize }),
})

/** Tabs of one browser are one phone. */
function deviceId(): string {
  const kept = storage.get<string>('chatDevice')
  if (kept) return kept
  const made = newId()
  storage.set('chatDevice', made)
  return made
}

const live = shallowRef(new Chat())

/** The chats of whoever is logged in; reactive. */
export const useChat = (): Chat => live.value

export function openChat(account?: Account): void {
  live.value.close()
  live.value = new Chat(account)
}
