import { ApiError, isRecordDeleted, serverMessageOf, UnknownOutcomeError } from '@/http/envelope'
import type { FormDataRecord, SavedFormRecord } from '@/components/kolt-form/types'
import type { RecordSaveReply } from '@/http/groups/form'
import { submitAndVerify, type Check } from '@/submit/submit-and-verify'
import type { Page } from '@/shell/page'
import { getUserInput, hasSubmittedValues, type SentRecord } from './sent-record'

/** What `RecordSaver` needs from its page. */
export interface SaveTarget {
  /** The kind of record: an earlier submit without a response is also found from other pages of this kind. */
  kind: string
  /** For a new record: checks the data that it depends on, just before the submit. */
  check?: Check
  save: (record: SavedFormRecord, proceed: boolean) => Promise<RecordSaveReply>
  /** For a saved record: loads the current version. */
  fetch?: () => Promise<FormDataRecord | undefined>
  /**
   * For forms: an earlier save without a response has resulted in `stored`. Merges it, and returns what is still to be sent. Without this,
   * the same data is sent again with the new version.
   */
  mergeStored?: (earlier: SentRecord, stored: FormDataRecord) => Promise<SentRecord | undefined>
  /** Loads the newest records, to find a new one among them. */
  list?: (given: SavedFormRecord) => Promise<FormDataRecord[]>
  /** Where the user finds the records, and the page whose enterprise they belong to. */
  where?: string
  page?: Page
}

/** Resolves with `undefined` if the record was deleted. */
export async function undefinedIfDeleted<T>(reading: Promise<T>): Promise<T | undefined> {
  try {
    return await reading
  } catch (failure) {
    if (!isRecordDeleted(serverMessageOf(failure))) throw failure
  }
}

/** Some servers return nothing after a save. */
const emptyReply: RecordSaveReply = { formData: [] }

/** The same changes, based on a newer version of the record. */
export const withVersionOf = ({ version }: FormDataRecord, sent: SentRecord): SentRecord => ({
  ...sent,
  record: { ...sent.record, version: version ?? null },
})

/** Saves the values of a form exactly once, even if responses are lost. */
export class RecordSaver {
  /** Changes without a response, which may have been saved. The form page also restores them after a restart. */
  unanswered?: SentRecord

  constructor(private target: SaveTarget) {}

  /** `undefined`: nothing was sent. */
  send(sent: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    return this.target.fetch ? this.change(sent, proceed) : this.create(sent, proceed)
  }

  /** The record, if another version was saved since these changes were made. */
  async newerThan({ version }: SavedFormRecord): Promise<FormDataRecord | undefined> {
    const now = await this.target.fetch?.()
    return now && String(now.version) !== String(version) ? now : undefined
  }

  private async create(sent: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    const { kind, check, save, list, where, page } = this.target
    let reply: RecordSaveReply | undefined
    const { row } = await submitAndVerify(async () => (reply = (await save(sent.record, proceed)) ?? emptyReply), {
      kind,
      sender: page,
      input: getUserInput(sent),
      check,
      findCreated: list && { rows: list, matches: hasSubmittedValues },
      where,
      page,
    })
    return row ? { formData: [{ id: row.id! }] } : reply
  }

  /** Sending a change again on top of its own result is harmless. */
  private async change(wanted: SentRecord, proceed: boolean): Promise<RecordSaveReply | undefined> {
    const { unanswered: earlier, target } = this
    const stored = earlier && (await this.find(earlier))
    this.unanswered = undefined
    if (stored && JSON.stringify(earlier!.record) === JSON.stringify(wanted.record)) return { formData: [{ id: stored.id! }] }
    const sent = stored ? await (target.mergeStored ? target.mergeStored(earlier!, stored) : withVersionOf(stored, wanted)) : wanted
    if (!sent) return
    // Set before the response, because the app may end while waiting for it.
    this.unanswered = sent
    try {
      const reply = await target.save(sent.record, proceed)
      this.unanswered = undefined
      return reply ?? emptyReply
    } catch (failure) {
      if (!(failure instanceof ApiError && failure.hasNoResponse)) {
        this.unanswered = undefined
        throw failure
      }
      const now = await this.find(sent).catch(() => undefined)
      if (!now) throw new UnknownOutcomeError({ ...failure.response, msg: '没有收到服务器的答复，修改可能已经保存，请重试' })
      this.unanswered = undefined
      return { formData: [{ id: now.id! }] }
    }
  }

  /** The record, if it contains everything that was sent. */
  private async find(sent: SentRecord): Promise<FormDataRecord | undefined> {
    const now = await this.newerThan(sent.record)
    return now && hasSubmittedValues(now, getUserInput(sent)) ? now : undefined
  }
}
