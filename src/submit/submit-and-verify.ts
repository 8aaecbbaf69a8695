import { ApiError, UnknownOutcomeError } from '@/http/envelope'
import { dialog, notices, dismissToast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { isRecord } from '@/utils/clone'
import { containsValues } from './comparing'
import { removePendingSubmit, savePendingSubmits, pendingSubmits, type PendingSubmit } from './pending-submits'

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

interface Found<Row> {
  end: 'found'
  /** From `findCreated`. */
  row?: Row
}
/** 'sent': with a response; 'found': without a response, but saved; 'declined': the user has decided against it. */
export type Outcome<Row> = Found<Row> | { end: 'sent' | 'declined' }

/** Identifies the input without revealing it. */
function hashOf(text: string): string {
  let sum = 0
  for (let i = 0; i < text.length; i++) sum = (Math.imul(sum, 31) + text.charCodeAt(i)) | 0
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

/** Asks the server whether a submit was saved; 'unclear' if it doesn't say or can't be reached. */
async function findOutcome<Input, Row extends { id?: unknown }>(
  { inputJson, known }: PendingSubmit,
  { findCreated, readBack, input: now }: Submission<Input, Row>,
): Promise<Found<Row> | 'absent' | 'unclear'> {
  const own = inputJson ? (JSON.parse(inputJson) as Input) : now
  try {
    const serverValues = readBack && (await readBack(own))
    if (isStored(serverValues, own)) return { end: 'found' }
    if (!findCreated) return readBack && isReadBack(serverValues, own) ? 'absent' : 'unclear'
    if (!known) return 'unclear'
    for (const row of (await findCreated.rows(own)) ?? [])
      if (!known.includes(row.id) && isStored(await findCreated.matches(row, own), own)) return { end: 'found', row }
    return 'absent'
  } catch {
    return 'unclear'
  }
}

/**
 * Finds out what has become of an earlier submit. An outcome also holds for the current one; 'doubtful': the same data may have been saved.
 */
async function resolveEarlierSubmit<Input, Row extends { id?: unknown }>(
  earlier: PendingSubmit,
  mark: string,
  submission: Submission<Input, Row>,
): Promise<Outcome<Row> | 'clear' | 'doubtful'> {
  const { findCreated, idempotent } = submission
  const where = locationTextOf(submission)
  if (earlier.response) {
    if (!idempotent && !(await confirmResubmit('相同的内容正在提交，还没有收到答复。确定要再提交一次吗？'))) return { end: 'declined' }
    await earlier.response
    return pendingSubmits().includes(earlier) && earlier.mark === mark ? 'doubtful' : 'clear'
  }
  const lookupResult = await findOutcome(earlier, submission)
  const found = typeof lookupResult === 'object' ? lookupResult : undefined
  if (found && earlier.mark === mark) {
    removePendingSubmit(earlier)
    return found
  }
  const isChanged = found?.row && findCreated?.change && (await findCreated.change(found.row), true)
  const isWanted =
    idempotent ||
    isChanged ||
    earlier.isRepeated ||
    (await (found
      ? confirmResubmit(`上次的提交已经成功${where ? `，可在${where}查看` : ''}。要把现在填写的内容另外提交一次吗？`, '另外提交')
      : confirmResubmit(`上次提交后没有收到服务器的答复，可能已经成功。${verifyHint(where)}，确定要再次提交吗？`)))
  if (!isWanted) return { end: 'declined' }
  earlier.isRepeated = true
  // While the earlier outcome is unknown, a refusal of the next submit may only mean that the earlier one has succeeded.
  return lookupResult === 'unclear' && earlier.mark === mark ? 'doubtful' : 'clear'
}

/**
 * Submits data exactly once, in four steps: finds out whether the same data was submitted before, here or on another page, and saved; runs
 * `check`; sends the data; and if there is no response, finds out whether it was saved.
 */
export async function submitAndVerify<Input, Row extends { id?: unknown }>(
  send: (input: Input) => Promise<unknown>,
  submission: Submission<Input, Row>,
): Promise<Outcome<Row>> {
  const { kind, sender, findCreated, readBack, check, readOnly, idempotent = readOnly } = submission
  const inputJson = JSON.stringify(submission.input) ?? 'null'
  const read = (text = inputJson) => JSON.parse(text) as Input
  const mark = hashOf(inputJson)

  const similarSubmits = readOnly ? [] : pendingSubmits().filter((sent) => sent.kind === kind)
  const earlier = similarSubmits.find((sent) => sent.mark === mark) ?? similarSubmits.findLast((sent) => sender && sent.sender === sender)
  const earlierOutcome = earlier && (await resolveEarlierSubmit(earlier, mark, submission))
  if (typeof earlierOutcome === 'object') return earlierOutcome
  const uncertainSubmit = earlierOutcome === 'doubtful' ? earlier : undefined

  const sent: PendingSubmit = { kind, mark, at: Date.now(), sender, inputJson }
  /** The submit that may have been saved even if this one fails: a refusal may only mean that the previous one has succeeded. */
  let submitToLookUp = readBack || findCreated ? uncertainSubmit : undefined
  try {
    const rows = findCreated?.rows(submission.input).then(
      // A server without any records may return nothing.
      (all) => (all ?? []).map(({ id }) => id),
      () => undefined,
    )
    const checked = await check?.(read(), earlier?.inputJson && earlier !== uncertainSubmit ? read(earlier.inputJson) : undefined)
    if (checked === false) return { end: 'declined' }
    sent.known = uncertainSubmit?.known ?? (await rows)
    // Replaces the earlier submit only now: if `check` ends this one, the earlier changes still count as the user's own.
    const others = pendingSubmits().filter((it) => it !== earlier)
    if (!idempotent || readBack || findCreated) savePendingSubmits([...others, sent])
    submitToLookUp &&= sent
    const response = send(checked ?? read())
    sent.response = response.catch(() => {})
    await response
  } catch (failure) {
    // The requests before the submit can fail without a response, too.
    const isOutcomeUnknown = !readOnly && Boolean(sent.response) && failure instanceof ApiError && failure.hasNoResponse
    sent.response = undefined
    if (isOutcomeUnknown) submitToLookUp = sent
    if (!submitToLookUp || !(failure instanceof ApiError) || failure instanceof UnknownOutcomeError) {
      removePendingSubmit(sent)
      throw failure
    }
    const lookupResult = await findOutcome(submitToLookUp, submission)
    if (typeof lookupResult === 'object') {
      removePendingSubmit(submitToLookUp)
      return lookupResult
    }
    // If a submit isn't idempotent, it may still arrive at the server.
    if (lookupResult === 'absent' && (idempotent || !isOutcomeUnknown)) {
      removePendingSubmit(submitToLookUp)
      throw failure
    }
    const advice = idempotent ? '请重试' : `可能已经提交成功，${verifyHint(locationTextOf(submission))}`
    throw new UnknownOutcomeError({ errMsg: failure.response.errMsg, msg: `没有收到服务器的答复，${advice}` })
  }
  removePendingSubmit(sent)
  return { end: 'sent' }
}
