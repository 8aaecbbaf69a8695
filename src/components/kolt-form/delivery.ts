import { CallError, Unanswered } from '@/http/envelope'
import type { FormDataRecord, SavedFormRecord } from '@/components/kolt-form/types'
import type { RecordSaveReply } from '@/http/groups/form'
import { deliver, type Check } from '@/sending/deliver'
import { givenOf, holds, rebased, rowVersions, storedRows, type SentRecord } from './sent-record'

/** What a delivery needs of its page. */
export interface Post {
  /** What kind of record it is; a new one is looked for on every page that sends the same kind. */
  kind: string
  /** Of a new record: looks at what it rests on, just before it goes out. */
  check?: Check
  save: (record: SavedFormRecord, proceed: boolean, rowVersions?: Record<string, unknown>) => Promise<RecordSaveReply>
  /** Of a stored record: as it is now. */
  fetch?: () => Promise<FormDataRecord | undefined>
  /** The newest records, among which a new one stands. */
  list?: (given: SavedFormRecord) => Promise<FormDataRecord[]>
  /** Where the user finds them. */
  where?: string
}

/** A server may have nothing to say of what it has stored. */
const unsaid: RecordSaveReply = { formData: [] }

/** Brings the values of one form to the server, once, whatever becomes of the answers. */
export class Delivery {
  /** Changes that the server may have. */
  private unanswered?: SentRecord
  /** Rows that the server has stored meanwhile, by their keys in the form. */
  private stored = new Map<string, string>()
  /** The state of the record that the changes are stored over, when it is not the one that they were made on. */
  base?: FormDataRecord

  constructor(private post: Post) {}

  /** Nothing when the user has thought better of it. */
  send(sent: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    return this.post.fetch ? this.change(sent, proceed) : this.create(sent, proceed)
  }

  /** The record, when a colleague has changed it since it was opened. */
  async newerThan(version: unknown): Promise<FormDataRecord | undefined> {
    const now = await this.post.fetch?.().catch(() => undefined)
    return now && String(now.version) !== String((this.base ?? { version }).version) ? now : undefined
  }

  private async create(sent: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    const { kind, check, save, list, where } = this.post
    let reply: RecordSaveReply | undefined
    const outcome = await deliver(async () => (reply = (await save(sent.record, proceed)) ?? unsaid), {
      kind,
      from: this,
      given: givenOf(sent),
      check,
      among: list && { rows: list, isIt: holds },
      where,
    })
    return outcome.end === 'found' ? { formData: [{ id: outcome.row!.id! }] } : reply
  }

  /** Sent again over the state that it has made, a change does no harm. */
  private async change(sent: SentRecord, proceed: boolean): Promise<RecordSaveReply> {
    const { unanswered, post } = this
    const known = unanswered && (await this.find(unanswered))
    this.unanswered = undefined
    if (known && JSON.stringify(unanswered!.record) === JSON.stringify(sent.record)) return { formData: [{ id: known.id! }] }
    if (known) {
      storedRows(unanswered!, known).forEach((id, key) => this.stored.set(key, id))
      this.base = known
    }
    const { base } = this
    try {
      return (await post.save(base ? rebased(sent, base, this.stored) : sent.record, proceed, base && rowVersions(base))) ?? unsaid
    } catch (failure) {
      if (!(failure instanceof CallError && failure.isLost)) throw failure
      this.unanswered = sent
      const now = await this.find(sent).catch(() => undefined)
      if (!now) throw new Unanswered({ ...failure.answer, msg: '没有收到服务器的答复，修改可能已经保存，请重试' })
      this.unanswered = undefined
      return { formData: [{ id: now.id! }] }
    }
  }

  /** The record, when it has all that was sent. */
  private async find(sent: SentRecord): Promise<FormDataRecord | undefined> {
    const now = await this.post.fetch!()
    const isNewer = now && String(now.version) !== String((this.base ?? sent.record).version)
    return isNewer && holds(now, givenOf(sent)) ? now : undefined
  }
}
