import { CallError } from '@/http/envelope'
import { dialog, notices, outdate } from '@/shell/notices'
import { isNothing } from '@/utils/checks'
import { forget, remember, sentBefore, type Sent } from './sent-before'

/**
 * What the server holds by now, under the names of what was given: it is compared here, and what can't be read back is no proof.
 * `true` is only for a state that is all that was wanted, and that the answer names: never "no longer the old one".
 */
type Held = object | boolean | null | undefined
export type Arrived<Given = any> = (given: Given) => Promise<Held>

/** Where something that was created would stand, the newest first. */
export interface Among<Given, Row extends { id?: unknown }> {
  rows: (given: Given) => Promise<readonly Row[]>
  /** What a row holds of what the user gave, or whether it has all of that; what the server sets by itself says nothing. */
  isIt: (row: Row, given: Given) => Held | Promise<Held>
  /** It was stored, and then the user has changed what he gave: the same record gets it. Without this he is asked. */
  change?: (row: Row) => unknown
}

export interface Sending<Given, Row extends { id?: unknown }> {
  /** What kind of thing is sent, of all that the app sends. */
  kind: string
  /** Who sends it: there the same attempt may go on with other words. */
  from?: object
  /** All that the user gave, and to what it belongs. */
  given: Given
  /** Refuses it before anything is sent. */
  check?: (given: Given) => unknown
  arrived?: Arrived<Given>
  /** Finds what was created: a new one that has what was given. */
  among?: Among<Given, Row>
  /** Where the user can see it himself: "我的订单". */
  where?: string
  /** It may arrive twice without harm. */
  repeatable?: boolean
}

/** What was found in place of an answer; without a row it was answered, or asked by its state. */
export interface Outcome<Row> {
  row?: Row
}

/** Names what was given without telling it. */
function markOf(text: string): string {
  let sum = 0
  for (let i = 0; i < text.length; i++) sum = (Math.imul(sum, 31) + text.charCodeAt(i)) | 0
  return `${text.length} ${sum}`
}

const look = (where?: string) => (where ? `请到“${where}”核实` : '请先核实')
const again = (content: string, confirmText = '再次提交') => {
  // What was told before may no longer be true.
  outdate(notices.toast)
  return dialog({ content, confirmText })
}

/** All that was given stands there; a server may add to it, and send numbers as text. */
function holds(there: unknown, given: unknown): boolean {
  if (isNothing(given)) return isNothing(there)
  if (typeof given !== 'object') return String(there) === String(given)
  if (typeof there !== 'object' || there === null) return false
  if (Array.isArray(given) && given.length !== (there as unknown[]).length) return false
  return Object.entries(given!).every(([name, it]) => holds((there as Record<string, unknown>)[name], it))
}
const isProof = (held: Held, given: unknown) => held === true || (Boolean(held) && holds(held, given))

async function find<Given, Row extends { id?: unknown }>(
  { given, known }: Sent,
  { among, arrived, given: now }: Sending<Given, Row>,
): Promise<Outcome<Row> | undefined> {
  const own = given ? (JSON.parse(given) as Given) : now
  if (arrived && isProof(await arrived(own), own)) return {}
  if (!among || !known) return undefined
  for (const row of await among.rows(own)) if (!known.includes(row.id) && isProof(await among.isIt(row, own), own)) return { row }
  return undefined
}

/** Clears up what became of the same thing when it was sent before. The answer says whether to send it now. */
async function settle<Given, Row extends { id?: unknown }>(
  sent: Sent,
  mark: string,
  sending: Sending<Given, Row>,
): Promise<Outcome<Row> | boolean> {
  const { among, repeatable, where } = sending
  if (sent.answer) {
    if (!repeatable && !(await again('相同的内容正在提交，还没有收到答复。确定要再提交一次吗？'))) return false
    await sent.answer
    return true
  }
  const found = await find(sent, sending).catch(() => undefined)
  if (found && sent.mark === mark) {
    forget(sent)
    return found
  }
  const { row } = found ?? {}
  const isChanged = row && among?.change && (await among.change(row), true)
  const isWanted =
    repeatable ||
    isChanged ||
    (await (found
      ? again(`上次的提交已经成功${where ? `，可在“${where}”查看` : ''}。要把现在填写的内容另外提交一次吗？`, '另外提交')
      : again(`上次提交后没有收到服务器的答复，可能已经成功。${look(where)}，确定要再次提交吗？`)))
  if (isWanted) forget(sent)
  return isWanted
}

/**
 * Brings something to the server once. What has got no answer is looked up, here and by whoever sends the same again, also on
 * another page; if it isn't found, he is asked. Nothing comes back when he has thought better of it.
 */
export async function deliver<Given, Row extends { id?: unknown }>(
  work: (given: Given) => Promise<unknown>,
  sending: Sending<Given, Row>,
): Promise<Outcome<Row> | undefined> {
  const { kind, from, among, arrived, check, repeatable, where } = sending
  const given = JSON.stringify(sending.given) ?? 'null'
  const mark = markOf(given)
  const alike = sentBefore().filter((sent) => sent.kind === kind)
  const before = alike.find((sent) => sent.mark === mark) ?? alike.findLast((sent) => from && sent.from === from)
  const outcome = !before || (await settle(before, mark, sending))
  if (outcome !== true) return outcome || undefined
  const rows = among?.rows(sending.given).then(
    (all) => all.map(({ id }) => id),
    () => undefined,
  )
  await check?.(JSON.parse(given) as Given)
  const sent: Sent = { kind, mark, at: Date.now(), from, given, known: await rows }
  if (!repeatable || arrived || among) remember([...sentBefore(), sent])
  try {
    const answer = work(JSON.parse(given) as Given)
    sent.answer = answer.catch(() => {})
    await answer
  } catch (failure) {
    sent.answer = undefined
    const isLost = failure instanceof CallError && failure.isLost
    const found = isLost && (await find(sent, sending).catch(() => undefined))
    if (found || !isLost) forget(sent)
    if (found) return found
    if (!isLost || repeatable) throw failure
    throw new CallError({ ...failure.answer, msg: `没有收到服务器的答复，可能已经提交成功，${look(where)}` })
  }
  forget(sent)
  return {}
}
