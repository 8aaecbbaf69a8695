/*
 * Keeps an account's chats in a database on the phone, for the next start and for scrolling back.
 * Changes are queued and written one after the other, while callers go on without waiting. Reading
 * messages and closing wait for that queue; `load` doesn't. If the database can't be opened, reads
 * give empty results and writes do nothing.
 */
import { Database } from '@/shell/database'
import type { ChatMessage, Conversation, GroupApplication, Message } from './records'

/** The last state that the phone has received from the service. */
export interface SyncState {
  at: number
  epoch?: string
  conversations: Conversation[]
  applications: GroupApplication[]
}

export interface Unsent {
  message: ChatMessage
  /** Not uploaded yet. */
  file?: File
}

type Change = [table: string, key: string | (string | number)[], value: unknown]

/** The chats of one account as stored on this phone. Without a database, nothing is stored. */
export class Archive {
  private db: Promise<Database | undefined>
  /**
   * The end of the queue of writes. It never rejects, so one failed write doesn't stop the later
   * ones.
   */
  private lastWrite: Promise<unknown> = Promise.resolve()

  constructor(userID: string) {
    this.db = Database.open(`chat_${userID}`, ['messages', 'unsent', 'drafts', 'removed', 'standing']).catch((failure) => {
      console.warn('Chats are not kept on this phone', failure)
      return undefined
    })
  }

  async load() {
    const db = await this.db
    const [syncState, unsent, drafts, removed] = await Promise.all([
      db?.get<SyncState>('standing', 'standing'),
      db?.all<Unsent>('unsent'),
      db?.all<[string, string]>('drafts'),
      db?.all<string>('removed'),
    ])
    return { syncState, unsent: unsent ?? [], drafts: drafts ?? [], removed: removed ?? [] }
  }

  /** The stored messages directly before `seq`, up to the first gap. */
  async findBefore(conversationID: string, seq: number, count: number): Promise<Message[]> {
    await this.lastWrite
    const found = (await (await this.db)?.between<Message>('messages', [conversationID, seq - count], [conversationID, seq])) ?? []
    // The last message found should have `seq - 1`, the one before it `seq - 2`, and so on. For
    // `seq` 10 and stored messages 5, 6, 8 and 9, the expected numbers are 6 to 9; 6 is the last
    // that differs, so 8 and 9 are returned. If 9 is missing, nothing is.
    const gap = found.findLastIndex((message, i) => message.seq !== seq - found.length + i)
    return found.slice(gap + 1)
  }

  keep(syncState: SyncState, messages: Message[] = []): void {
    this.write([...messages.map(toMessageChange), ['standing', 'standing', syncState]])
  }

  keepMessages(messages: Message[]): void {
    this.write(messages.map(toMessageChange))
  }

  keepUnsent(ID: string, unsent?: Unsent): void {
    this.write([['unsent', ID, unsent]])
  }

  keepDraft(conversationID: string, text: string): void {
    // The value repeats the conversation's ID because `load` gets the values without their keys.
    this.write([['drafts', conversationID, text ? [conversationID, text] : undefined]])
  }

  remove(ID: string): void {
    this.write([
      ['removed', ID, ID],
      ['unsent', ID, undefined],
    ])
  }

  /** For when the service has started from scratch: only the drafts are still valid. */
  async clearExceptDrafts(): Promise<void> {
    await (await this.db)?.clear('messages', 'unsent', 'removed', 'standing')
  }

  async close(): Promise<void> {
    await this.lastWrite
    ;(await this.db)?.close()
  }

  private write(changes: Change[]): void {
    if (!changes.length) return
    // Copied at once, as the write may start later and the caller may have changed the objects by
    // then.
    const copies = structuredClone(changes)
    this.lastWrite = this.lastWrite
      .then(async () => (await this.db)?.write(copies))
      .catch((failure) => console.warn('Chats could not be written', failure))
  }
}

const toMessageChange = (message: Message): Change => ['messages', [message.conversationID, message.seq], message]
