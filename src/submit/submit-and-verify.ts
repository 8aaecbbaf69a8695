import { ApiError, UnknownOutcomeError } from '@/http/envelope'
import { dialog, notices, dismissToast } from '@/shell/notices'
import type { Page } from '@/shell/page'
import { isRecord } from '@/utils/clone'
import { containsValues } from './comparing'
import { removePendingSubmit, savePendingSubmits, pendingSubmits, type PendingSubmit } from './pending-submits'

/**
 * What the server holds by now, under the names of what was given: it is compared here, and what can't be read back is no proof.
 * `undefined` when it doesn't say.
 * `true` is only for a state that is all that was wanted, and that the answer names: never "no longer the old one".
 */
type Held = object | boolean | null | undefined
export type ReadBack<Given = any> = (given: Given) => Promise<Held>

/** Where something that was created would stand, the newest first. */
export interface FindCreated<Given, Row extends { id?: unknown }> {
  rows: (given: Given) => Promise<readonly Row[] | null | undefined>
  /** What a row holds of what the user gave, or whether it has all of that; what the server sets by itself says nothing. */
  matches: (row: Row, given: Given) => Held | Promise<Held>
  /** It was stored, and then the user has changed what he gave: the same record gets it. Without this he is asked. */
  change?: (row: Row) => unknown
}

/**
 * Looks at what the sending rests on, just before it goes out. It may refuse by a failure, hand back what goes out in place of what
 * was given, or `false` when the user has thought better of it. `earlier` is what the same page has sent before, with other words
 * and without an answer. `ifUnchanged` and `mergeChanges` make one.
 */
export type Check<Given = any> = (given: Given, earlier?: Given) => Promise<Given | false | void> | void

export interface Submission<Given, Row extends { id?: unknown }> {
  /** What kind of thing is sent, of all that the app sends. */
  kind: string
  /** Who sends it: there the same attempt may go on with other words. */
  sender?: object
  /** All that the user gave, and to what it belongs. */
  input: Given
  check?: Check<Given>
  /** Reads back a state. */
  readBack?: ReadBack<Given>
  /** Finds what was created: a new one that has what was given. */
  findCreated?: FindCreated<Given, Row>
  /** Where the user can see it himself: "我的订单". */
  where?: string
  /** The page that it belongs to: who works in another enterprise by now hears in which one that is. */
  page?: Page
  /** It may arrive twice without harm. */
  idempotent?: boolean
  /** It changes nothing, so a failure is no more than that: a login, a question. */
  readOnly?: boolean
}

interface Found<Row> {
  end: 'found'
  /** Of `findCreated`. */
  row?: Row
}
/** What became of it: answered, found in place of an answer, or not sent, since the user has thought better of it. */
export type Outcome<Row> = Found<Row> | { end: 'sent' | 'declined' }

/** Names what was given without telling it. */
function hashOf(text: string): string {
  let sum = 0
  for (let i = 0; i < text.length; i++) sum = (Math.imul(sum, 31) + text.charCodeAt(i)) | 0
  return `${text.length} ${sum}`
}

type Place = Pick<Submission<unknown, { id?: unknown }>, 'where' | 'page'>
const placeOf = ({ where, page }: Place) => where && `${page?.state.enterpriseName ? `${page.state.enterpriseName}的` : ''}“${where}”`
const verifyHint = (place?: string) => (place ? `请到${place}核实` : '请先核实')
const confirmResubmit = (content: string, confirmText = '再次提交') => {
  // What was told before may no longer be true.
  dismissToast(notices.toast)
  return dialog({ content, confirmText })
}

const isStored = (held: Held, given: unknown) => held === true || (Boolean(held) && containsValues(held, given))
/** Only then does a difference say that it has not arrived. */
const isReadBack = (held: Held, given: unknown) =>
  held !== undefined && (!isRecord(held) || !isRecord(given) || Object.keys(given).every((name) => name in held))

/** What the server knows of an attempt. It is unclear when it doesn't say, or can't be asked. */
async function findOutcome<Given, Row extends { id?: unknown }>(
  { inputJson, known }: PendingSubmit,
  { findCreated, readBack, input: now }: Submission<Given, Row>,
): Promise<Found<Row> | 'absent' | 'unclear'> {
  const own = inputJson ? (JSON.parse(inputJson) as Given) : now
  try {
    const held = readBack && (await readBack(own))
    if (isStored(held, own)) return { end: 'found' }
    if (!findCreated) return readBack && isReadBack(held, own) ? 'absent' : 'unclear'
    if (!known) return 'unclear'
    for (const row of (await findCreated.rows(own)) ?? [])
      if (!known.includes(row.id) && isStored(await findCreated.matches(row, own), own)) return { end: 'found', row }
    return 'absent'
  } catch {
    return 'unclear'
  }
}

/** Clears up what became of an earlier attempt. An outcome is that of the present one, too; "doubtful" when the same may have arrived. */
async function resolveEarlierSubmit<Given, Row extends { id?: unknown }>(
  earlier: PendingSubmit,
  mark: string,
  submission: Submission<Given, Row>,
): Promise<Outcome<Row> | 'clear' | 'doubtful'> {
  const { findCreated, idempotent } = submission
  const where = placeOf(submission)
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
  // As long as nobody knows, a refusal of the next attempt may only mean that this one has succeeded.
  return lookupResult === 'unclear' && earlier.mark === mark ? 'doubtful' : 'clear'
}

/**
 * Brings something to the server once, in four steps. Was the same sent before, here or on another page, and has it arrived?
 * Does the server still hold what the user has seen? Then it goes out; and what has got no answer is looked up.
 */
export async function submitAndVerify<Given, Row extends { id?: unknown }>(
  send: (given: Given) => Promise<unknown>,
  submission: Submission<Given, Row>,
): Promise<Outcome<Row>> {
  const { kind, sender, findCreated, readBack, check, readOnly, idempotent = readOnly } = submission
  const inputJson = JSON.stringify(submission.input) ?? 'null'
  const read = (text = inputJson) => JSON.parse(text) as Given
  const mark = hashOf(inputJson)

  const alike = readOnly ? [] : pendingSubmits().filter((sent) => sent.kind === kind)
  const earlier = alike.find((sent) => sent.mark === mark) ?? alike.findLast((sent) => sender && sent.sender === sender)
  const earlierOutcome = earlier && (await resolveEarlierSubmit(earlier, mark, submission))
  if (typeof earlierOutcome === 'object') return earlierOutcome
  const uncertainSubmit = earlierOutcome === 'doubtful' ? earlier : undefined

  const sent: PendingSubmit = { kind, mark, at: Date.now(), sender, inputJson }
  /** The attempt that may have arrived although this one fails: a refusal may only mean that the one before has succeeded. */
  let submitToLookUp = readBack || findCreated ? uncertainSubmit : undefined
  try {
    const rows = findCreated?.rows(submission.input).then(
      // A server that holds none yet may answer nothing.
      (all) => (all ?? []).map(({ id }) => id),
      () => undefined,
    )
    const checked = await check?.(read(), earlier?.inputJson && earlier !== uncertainSubmit ? read(earlier.inputJson) : undefined)
    if (checked === false) return { end: 'declined' }
    sent.known = uncertainSubmit?.known ?? (await rows)
    // Until then the earlier one counts: what it has changed is no change by others.
    const others = pendingSubmits().filter((it) => it !== earlier)
    if (!idempotent || readBack || findCreated) savePendingSubmits([...others, sent])
    submitToLookUp &&= sent
    const answer = send(checked ?? read())
    sent.response = answer.catch(() => {})
    await answer
  } catch (failure) {
    // A look before it goes out can be lost, too.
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
    // What may not come twice could still be on its way.
    if (lookupResult === 'absent' && (idempotent || !isOutcomeUnknown)) {
      removePendingSubmit(submitToLookUp)
      throw failure
    }
    const words = idempotent ? '请重试' : `可能已经提交成功，${verifyHint(placeOf(submission))}`
    throw new UnknownOutcomeError({ errMsg: failure.response.errMsg, msg: `没有收到服务器的答复，${words}` })
  }
  removePendingSubmit(sent)
  return { end: 'sent' }
}
