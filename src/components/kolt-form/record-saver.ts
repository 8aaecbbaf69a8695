import { ApiError, serverMessageOf, UnknownOutcomeError } from '@/http/envelope'
import type { FormDataRecord, SavedFormRecord } from '@/components/kolt-form/types'
import type { RecordSaveReply } from '@/http/groups/form'
import { submitAndVerify, type Check } from '@/submit/submit-and-verify'
import type { Page } from '@/shell/page'
import { givenOf, hasSubmittedValues, type SentRecord } from './sent-record'

/** What a delivery needs of its page. */
export interface SaveTarget {
  /** What kind of record it is; a new one is looked for on every page that sends the same kind. */
  kind: string
  /** Of a new record: looks at what it rests on, just before it goes out. */
  check?: Check
  save: (record: SavedFormRecord, proceed: boolean) => Promise<RecordSaveReply>
  /** Of a stored record: as it is now. */
  fetch?: () => Promise<FormDataRecord | undefined>
  /**
   * Of a form: a save whose answer got lost has made `stored`. Takes that over and answers what is to be sent now, if anything.
   * Elsewhere the same goes out, with the new version.
   */
  takeStored?: (earlier: SentRecord, stored: FormDataRecord) => Promise<SentRecord | undefined>
  /** The newest records, among which a new one stands. */
  list?: (given: SavedFormRecord) => Promise<FormDataRecord[]>
  /** Where the user finds them, and the page whose enterprise that is. */
  where?: string
  page?: Page
}

/** Nothing when the record is gone. */
export async function undefinedIfDeleted<T>(reading: Promise<T>): Promise<T | undefined> {
  try {
    return await reading
  } catch (failure) {
    if (!serverMessageOf(failure).includes('数据不存在')) throw failure
  }
}

/** A server may have nothing to say of what it has stored. */
const unsaid: RecordSaveReply = { formData: [] }

/** The same changes, to be stored over a newer state of the record. */
export const withVersionOf = ({ version }: FormDataRecord, sent: SentRecord): SentRecord => ({
  ...sent,
  record: { ...sent.record, version: version ?? null },
})

/** Brings the values of one form to the server, once, whatever becomes of the answers. */
export class RecordSaver {
  /** Changes that the server may have. */
  private unanswered?: SentRecord

  constructor(private post: SaveTarget) {}

  /** Nothing when the user has thought better of it. */
  send(sent: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    return this.post.fetch ? this.change(sent, proceed) : this.create(sent, proceed)
  }

  /** The record, when somebody has stored it anew since these changes were made. */
  async newerThan({ version }: SavedFormRecord): Promise<FormDataRecord | undefined> {
    const now = await this.post.fetch?.()
    return now && String(now.version) !== String(version) ? now : undefined
  }

  private async create(sent: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    const { kind, check, save, list, where, page } = this.post
    let reply: RecordSaveReply | undefined
    const outcome = await submitAndVerify(async () => (reply = (await save(sent.record, proceed)) ?? unsaid), {
      kind,
      sender: page,
      input: givenOf(sent),
      check,
      findCreated: list && { rows: list, matches: hasSubmittedValues },
      where,
      page,
    })
    return outcome.end === 'found' ? { formData: [{ id: outcome.row!.id! }] } : reply
  }

  /** Sent again over the state that it has made, a change does no harm. */
  private async change(wanted: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    const { unanswered: earlier, post } = this
    const stored = earlier && (await this.find(earlier))
    this.unanswered = undefined
    if (stored && JSON.stringify(earlier!.record) === JSON.stringify(wanted.record)) return { formData: [{ id: stored.id! }] }
    const sent = stored ? await (post.takeStored ? post.takeStored(earlier!, stored) : withVersionOf(stored, wanted)) : wanted
    if (!sent) return
    try {
      return (await post.save(sent.record, proceed)) ?? unsaid
    } catch (failure) {
      if (!(failure instanceof ApiError && failure.hasNoResponse)) throw failure
      this.unanswered = sent
      const now = await this.find(sent).catch(() => undefined)
      if (!now) throw new UnknownOutcomeError({ ...failure.response, msg: '没有收到服务器的答复，修改可能已经保存，请重试' })
      this.unanswered = undefined
      return { formData: [{ id: now.id! }] }
    }
  }

  /** The record, when it has all that was sent. */
  private async find(sent: SentRecord): Promise<FormDataRecord | undefined> {
    const now = await this.newerThan(sent.record)
    return now && hasSubmittedValues(now, givenOf(sent)) ? now : undefined
  }
}
