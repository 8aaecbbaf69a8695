import { ApiError, UnknownOutcomeError } from '@/http/envelope'
import { dialog, notices, dismissToast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { isRecord } from '@/utils/clone'
import { containsValues } from './comparing'
import { findPendingSubmit, pendingSubmits, removePendingSubmit, savePendingSubmits, type PendingSubmit } from './pending-submits'

/**
 * The server's current values, with the field names of the input, for comparison; a value that can't be read proves nothing. `undefined`:
 * unknown. `true`: only if the submit just sets a state and the response names that state; "no longer the old one" isn't enough.
 */
type ServerValues = object | boolean | null | undefined
export type ReadBack<Input = any> = (input: Input) => Promise<ServerValues>

/** Where to find a created record, the newest first. */
export interface FindCreated<Input, Row extends { id?: unknown }> {
  rows: (input: Input) => Promise<readonly Row[] | null | undefined>
  /** The row's values for the user's input, or whether it contains all of them; values that the server sets itself don't count. */
  matches: (row: Row, input: Input) => ServerValues | Promise<ServerValues>
  /** Updates the record if the user has changed the input after it was saved. Without this, the user is asked. */
  change?: (row: Row) => unknown
}

/**
 * Runs just before the submit. May reject to refuse it, or return other data to send, or `false` if the user has decided against it.
 * `earlier` is the input of an earlier submit without a response, such as one that the user has changed since. `ifUnchanged` and
 * `mergeChanges` create such checks.
 */
export type Check<Input = any> = (input: Input, earlier?: Input) => Promise<Input | false | void> | void

export interface Submission<Input, Row extends { id?: unknown }> {
  /** The kind of submit, unique in the app. */
  kind: string
  /** The page that submits: there, the user may have changed the input of an earlier attempt. */
  sender?: object
  /** Everything that the user entered, and the record that it belongs to. */
  input: Input
  check?: Check<Input>
  readBack?: ReadBack<Input>
  /** Finds a created record: a new one that contains the input. */
  findCreated?: FindCreated<Input, Row>
  /** Where the user can check it: "我的订单". */
  where?: string
  /** The page that submits; messages name its enterprise if it isn't the current one. */
  page?: Page
  /** Idempotent: may be sent again without asking. */
  idempotent?: boolean
  /** Changes nothing on the server, such as a login or a query: a failure needs no check. */
  readOnly?: boolean
}

/**
 * What has become of a submit. This is found out for an earlier submit before the same data is sent again, and after a failure:
 *
 *   state        meaning                                    before sending       after a failure
 *
 *   'saved'      the server has the data                    nothing is sent      the submit has succeeded
 *   'absent'     the server doesn't have the data           the user is asked    the failure is thrown
 *   'unknown'    no response, and the server doesn't say    the user is asked    an `UnknownOutcomeError` is thrown
 *   'declined'   the user has decided against it            nothing is sent      –
 *
 * Exceptions before sending:
 *
 * - The earlier submit is in flight: the user is asked, and the new submit waits for the response.
 * - The user has changed the data since it was saved: `change` updates the record. Without `change`, the user is asked.
 * - The submit is idempotent, or the user has already agreed to send the data again: it is sent without asking.
 */
export interface Result<Row> {
  state: 'saved' | 'absent' | 'unknown' | 'declined'
  /** The saved record, if `findCreated` has found it. */
  row?: Row
}

/** Identifies the input without revealing it. With a small factor, such as 31, "B1" and "AP" would have the same hash. */
function hashOf(text: string): string {
  let sum = 0
  for (let i = 0; i < text.length; i++) sum = (Math.imul(sum, 0x9e3779b1) + text.charCodeAt(i)) | 0
  return `${text.length} ${sum}`
}

type SubmitLocation = Pick<Submission<unknown, { id?: unknown }>, 'where' | 'page'>
const locationTextOf = ({ where, page }: SubmitLocation) =>
  where && `${page?.state.enterpriseName ? `${page.state.enterpriseName}的` : ''}“${where}”`
const verifyHint = (place?: string) => (place ? `请到${place}核实` : '请先核实')
const confirmResubmit = (content: string, confirmText = '再次提交') => {
  // The previous message may no longer be true.
  dismissToast(notices.toast)
  return dialog({ content, confirmText })
}

const isStored = (serverValues: ServerValues, input: unknown) =>
  serverValues === true || (Boolean(serverValues) && containsValues(serverValues, input))
/** Whether all values were returned: only then does a difference prove that the data wasn't saved. */
const isReadBack = (serverValues: ServerValues, input: unknown) =>
  serverValues !== undefined && (!isRecord(serverValues) || !isRecord(input) || Object.keys(input).every((name) => name in serverValues))

/** Asks the server whether it has the data of a submit. */
async function findOutcome<Input, Row extends { id?: unknown }>(
  { inputJson, known }: PendingSubmit,
  { findCreated, readBack, input: currentInput }: Submission<Input, Row>,
): Promise<Result<Row>> {
  // After a restart, the input of an earlier submit is no longer known.
  const input = inputJson ? (JSON.parse(inputJson) as Input) : currentInput
  try {
    const serverValues = readBack && (await readBack(input))
    if (isStored(serverValues, input)) return { state: 'saved' }
    if (!findCreated) return { state: isReadBack(serverValues, input) ? 'absent' : 'unknown' }
    if (!known) return { state: 'unknown' }
    for (const row of (await findCreated.rows(input)) ?? [])
      if (!known.includes(row.id) && isStored(await findCreated.matches(row, input), input)) return { state: 'saved', row }
    return { state: 'absent' }
  } catch {
    return { state: 'unknown' }
  }
}

/**
 * Finds out what has become of an earlier submit, and asks whether to submit again. 'saved', 'declined': nothing is sent. `undefined`: the
 * data is sent. 'unknown': the data is sent, although the earlier submit may have saved the same data.
 */
async function resolveEarlierSubmit<Input, Row extends { id?: unknown }>(
  earlier: PendingSubmit,
  isSameInput: boolean,
  submission: Submission<Input, Row>,
): Promise<Result<Row> | undefined> {
  const { findCreated, idempotent } = submission
  if (earlier.response) {
    if (!idempotent && !(await confirmResubmit('相同的内容正在提交，还没有收到答复。确定要再提交一次吗？'))) return { state: 'declined' }
    await earlier.response
    return isSameInput && pendingSubmits().includes(earlier) ? { state: 'unknown' } : undefined
  }
  const result = await findOutcome(earlier, submission)
  const isSaved = result.state === 'saved'
  if (isSaved && isSameInput) return result
  if (result.row && findCreated?.change) await findCreated.change(result.row)
  else if (!idempotent && !earlier.isRepeated) {
    const where = locationTextOf(submission)
    const isConfirmed = await (isSaved
      ? confirmResubmit(`上次的提交已经成功${where ? `，可在${where}查看` : ''}。要把现在填写的内容另外提交一次吗？`, '另外提交')
      : confirmResubmit(`上次提交后没有收到服务器的答复，可能已经成功。${verifyHint(where)}，确定要再次提交吗？`))
    if (!isConfirmed) return { state: 'declined' }
  }
  return isSameInput && result.state === 'unknown' ? result : undefined
}

/** Finds out whether the server has the data although the submit has failed. */
async function verifyAfterFailure<Input, Row extends { id?: unknown }>(
  current: PendingSubmit,
  hasNoResponse: boolean,
  submission: Submission<Input, Row>,
): Promise<Result<Row>> {
  const result = await findOutcome(current, submission)
  // If a submit isn't idempotent, it may still arrive at the server.
  return result.state === 'absent' && hasNoResponse && !submission.idempotent ? { state: 'unknown' } : result
}

/**
 * Submits data exactly once, in four steps: finds out whether the same data was submitted before, here or on another page, and saved; runs
 * `check`; sends the data; and if there is no response, finds out whether it was saved. Returns 'saved' or 'declined'; otherwise it throws.
 */
export async function submitAndVerify<Input, Row extends { id?: unknown }>(
  send: (input: Input) => Promise<unknown>,
  submission: Submission<Input, Row>,
): Promise<Result<Row>> {
  const { kind, sender, findCreated, readBack, check, readOnly, idempotent = readOnly } = submission
  const canLookUp = Boolean(readBack || findCreated)
  const inputJson = JSON.stringify(submission.input) ?? 'null'
  const parse = (json: string) => JSON.parse(json) as Input
  const mark = hashOf(inputJson)

  const earlier = readOnly ? undefined : findPendingSubmit(kind, mark, sender)
  const wasInFlight = Boolean(earlier?.response)
  const earlierResult = earlier && (await resolveEarlierSubmit(earlier, earlier.mark === mark, submission))
  if (earlierResult?.state === 'saved') removePendingSubmit(earlier)
  if (earlierResult && earlierResult.state !== 'unknown') return earlierResult
  // If `check` ends this submit, the next one doesn't ask about the lost response again.
  if (earlier && !wasInFlight) earlier.isRepeated = true
  /** An earlier submit that may have saved the same data. */
  const uncertainSubmit = earlierResult && earlier

  // With the `known` ids of the uncertain submit, a record that either of them has created is found.
  const current: PendingSubmit = { kind, mark, at: Date.now(), sender, inputJson, known: uncertainSubmit?.known }
  try {
    const existingIds = findCreated?.rows(submission.input).then(
      // A server without any records may return nothing.
      (rows) => (rows ?? []).map(({ id }) => id),
      () => undefined,
    )
    const checked = await check?.(parse(inputJson), earlier?.inputJson && !uncertainSubmit ? parse(earlier.inputJson) : undefined)
    if (checked === false) return { state: 'declined' }
    current.known ??= await existingIds
    // Replaces the earlier submit only now: if `check` ends this one, the earlier changes still count as the user's own.
    if (!idempotent || canLookUp) savePendingSubmits([...pendingSubmits().filter((it) => it !== earlier), current])
    const response = send(checked ?? parse(inputJson))
    current.response = response.catch(() => {})
    await response
  } catch (failure) {
    // The requests before the submit can fail without a response, too.
    const hasNoResponse = !readOnly && Boolean(current.response) && failure instanceof ApiError && failure.hasNoResponse
    current.response = undefined
    // A refusal may only mean that the uncertain submit has succeeded.
    const mayBeSaved = hasNoResponse || (uncertainSubmit && canLookUp)
    // `send` throws an `UnknownOutcomeError` if it has already looked for the data itself.
    if (!mayBeSaved || !(failure instanceof ApiError) || failure instanceof UnknownOutcomeError) {
      // Without an `await` before it: a submit that has waited for this response reads the pending submits next.
      removePendingSubmit(current)
      throw failure
    }
    const result = await verifyAfterFailure(current, hasNoResponse, submission)
    if (result.state === 'unknown') {
      const advice = idempotent ? '请重试' : `可能已经提交成功，${verifyHint(locationTextOf(submission))}`
      throw new UnknownOutcomeError({ errMsg: failure.response.errMsg, msg: `没有收到服务器的答复，${advice}` })
    }
    // If `check` has failed, the earlier submit is still pending.
    removePendingSubmit(current, earlier)
    if (result.state === 'absent') throw failure
    return result
  }
  removePendingSubmit(current)
  return { state: 'saved' }
}
