import { CallError } from '@/http/envelope'
import type { FormDataRecord, SavedFormRecord } from '@/components/kolt-form/types'
import type { RecordSaveReply } from '@/http/groups/form'
import { holds, rebased, rowVersions, storedRows, type SentRecord } from './sent-record'

/** What a delivery needs of its page. */
export interface Post {
  save: (record: SavedFormRecord, proceed: boolean, rowVersions?: Record<string, unknown>) => Promise<RecordSaveReply>
  /** The record as it is stored now. */
  fetch?: () => Promise<FormDataRecord | undefined>
  /** The newest records among which a new one stands. */
  list?: (sent: SavedFormRecord) => Promise<FormDataRecord[]>
  /** The ids of those that are there before it: somebody may well want the same once more. */
  earlier?: (sent: SavedFormRecord) => Promise<string[]>
  ask: (content: string, confirmText: string) => Promise<boolean>
}

/** Records that were answered for, so none of them can be the one that is looked for. */
const answered = new Set<string>()
const day = 24 * 60 * 60 * 1000

/** Brings the values of one form to the server, once, whatever becomes of the answers. */
export class Delivery {
  /** The server may have it. */
  private unanswered?: SentRecord
  /** Rows that the server has stored meanwhile, by their keys in the form. */
  private stored = new Map<string, string>()
  /** The state of the record that the changes are stored over, when it is not the one that they were made on. */
  base?: FormDataRecord

  constructor(private post: Post) {}

  /** Nothing when the user has thought better of it. */
  async send(sent: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    const { unanswered } = this
    if (unanswered) {
      const known = await this.find(unanswered)
      if (known && JSON.stringify(unanswered.record) === JSON.stringify(sent.record)) return this.answer(known.id)
      if (!(await this.mayGoOn(known))) return undefined
      this.unanswered = undefined
    }
    const { base, post } = this
    sent.earlier ??= await post.earlier?.(sent.record).catch(() => [])
    try {
      const reply = await post.save(base ? rebased(sent, base, this.stored) : sent.record, proceed, base && rowVersions(base))
      return this.answer(reply.formData?.[0]?.id, reply)
    } catch (failure) {
      if (!(failure instanceof CallError && failure.isLost)) throw failure
      this.unanswered = sent
      const known = await this.find(sent).catch(() => undefined)
      if (!known) throw failure
      return this.answer(known.id)
    }
  }

  /** The record, when a colleague has changed it since it was opened. */
  async newerThan(version: unknown): Promise<FormDataRecord | undefined> {
    const now = await this.post.fetch?.().catch(() => undefined)
    return now && String(now.version) !== String((this.base ?? { version }).version) ? now : undefined
  }

  /** The stored record that has all that was sent. */
  private async find({ record, sentAt, earlier = [] }: SentRecord): Promise<FormDataRecord | undefined> {
    const { post, base } = this
    if (post.fetch) {
      const now = await post.fetch()
      const isNewer = now && String(now.version) !== String((base ?? record).version)
      return isNewer && holds(now, record) ? now : undefined
    }
    const others = (await post.list?.(record)) ?? []
    const isOld = ({ formElements }: FormDataRecord) => Date.parse(formElements.find(({ un }) => un === 'gmt_create')?.rv) < sentAt - day
    const isKnown = ({ id = '' }: FormDataRecord) => answered.has(id) || earlier.includes(id)
    return others.find((other) => !isKnown(other) && !isOld(other) && holds(other, record))
  }

  /** More was typed since, or nobody knows whether it has arrived. */
  private async mayGoOn(known?: FormDataRecord): Promise<boolean> {
    const { post, unanswered } = this
    if (known && post.fetch) {
      storedRows(unanswered!, known).forEach((id, key) => this.stored.set(key, id))
      this.base = known
      return true
    }
    if (known) {
      answered.add(known.id!)
      return post.ask('上次提交的数据已经保存成功。要把现在填写的内容另存为一条新数据吗？', '另存一条')
    }
    if (post.fetch || post.list) return true
    return post.ask('上次提交后没有收到服务器的答复，可能已经成功。建议先核实，确定要再次提交吗？', '再次提交')
  }

  private answer(id?: string, reply: RecordSaveReply = { formData: id ? [{ id }] : [] }): RecordSaveReply {
    if (id) answered.add(id)
    this.unanswered = undefined
    return reply
  }
}
