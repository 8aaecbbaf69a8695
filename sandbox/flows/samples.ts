/*
 * Builds sample affairs by running the real workflow functions on existing records, with a clock
 * set in the past. For two units and each flow, an affair is started, its open tasks are completed
 * one after another, and some affairs then get replies or are sent back. All steps of an affair
 * share one context, whose `at` has to be moved on before each further step. The record's index
 * drives the choices, so affairs differ in level, progress and handlers.
 */
import dayjs from 'dayjs'
import type { Affair } from '../affairs'
import { storeFile } from '../files'
import type { Tenant, FormRecord } from '../forms/fields'
import { reader, recordsOf } from '../forms/records'
import { perWorld, type World } from '../core'
import { people } from '../people'
import { drawPicture, picture } from '../pictures'
import { day, pick } from '../sample'
import { flows } from './catalogue'
import { startStep, type Flow } from './flow'
import { openTasks, type FlowContext } from './context'
import { completeTask, start } from './steps'
import { sendBack, returnTargets } from './reversals'

const startComments = ['请审批', '', '麻烦尽快处理，谢谢']
const opinionTexts = ['同意', '', '情况属实，同意', '请按流程办理', '已核对']

/** Names of the files attached to sample affairs, by form. */
const attachmentNames: Record<string, string[]> = { expense: ['电子发票', '行程单'], seal: ['合同扫描件'], equipment: ['故障照片'] }
const attach = (world: World, name: string): string =>
  storeFile(world, `${name}.svg`, 'image/svg+xml', new TextEncoder().encode(drawPicture(picture('photo', 'file-text', name)))).id

const sampleReplies = ['明细里少了两张单据，是漏传了吗？', '对方下周才开出来，到时补上。', '好的，先往下走。']
function addReplies({ world, at = '' }: FlowContext, { opinions }: Affair): void {
  // Opinions are newest first. The caller makes sure there are at least two, so the replies run
  // between different opinions.
  const [latestOpinion, firstOpinion] = [opinions[0]!, opinions.at(-1)!]
  for (const [i, message] of sampleReplies.entries()) {
    const [sender, receiver] =
      i % 2 ? [firstOpinion.membership, latestOpinion.membership] : [latestOpinion.membership, firstOpinion.membership]
    // Each reply has the one before as its parent, which makes a single thread; the first has an
    // empty parent.
    firstOpinion.replies.push({ id: world.newId('r'), parent: firstOpinion.replies.at(-1)?.id ?? '', sender, receiver, message, at })
  }
}

/** Number of completed steps of a sample affair; undefined if it was never started. */
function progressOf({ form, stateField }: Flow, record: FormRecord, i: number, count: number): number | undefined {
  // Infinity means until no task is open. Of 10 records, those with index 0 to 3 run to the end
  // and the others stop after 0 to 3 steps.
  if (!stateField) return i < count * 0.4 ? Infinity : pick([2, 0, 1, 3], i)
  // A record with a state field already shows its outcome, so the affair has to match it: any
  // state but running means it ran to the end.
  if (reader(form, record).text(stateField.at) !== stateField.running) return Infinity
  return i === count - 1 ? undefined : 1
}

function createSampleAffair(tenant: Tenant, flow: Flow, record: FormRecord, i: number, count: number): Affair | undefined {
  const { memberships, persons } = people(tenant.world)
  // The record holds only the applicant's name. Without a person of that name who has a membership
  // in this unit, no affair is created.
  const applicant = persons.find(({ name }) => name === reader(flow.form, record).text('applicant'))
  const starter = memberships.find(({ unit, person }) => unit === tenant.unit.id && person === applicant?.id)
  const steps = progressOf(flow, record, i, count)
  if (!starter || steps === undefined) return undefined

  const today = dayjs().startOf('day')
  const formatTime = (time: dayjs.Dayjs) => time.format('YYYY-MM-DD HH:mm:ss')
  // Steps are handled during working hours.
  const startTime = dayjs(record.created).hour(8 + ((i * 3 + flows.indexOf(flow)) % 9))
  // Because `at` is set, `updateStateField` leaves the record alone and `completeTask` doesn't ask
  // for a payment.
  const context: FlowContext = {
    ...tenant,
    at: formatTime(startTime),
    choose: (_, offered) => [pick(offered, i + 3)],
  }
  // Index 6 gives level 3, index 3 gives level 2. Index 33 meets both conditions and gets 3, as
  // that is tested first.
  const level = i % 9 === 6 ? 3 : i % 5 === 3 ? 2 : 1
  const affair = start(context, flow, record, starter.id, level, {
    opinion: pick(startComments, i),
    files: attachmentNames[flow.form.id]?.map((name) => attach(tenant.world, name)),
  })
  // From 17:30, 47 minutes lead to 18:17, which becomes 08:17 on the next day. If that were today
  // or later, the step would follow after 1 + 47 % 20 = 8 minutes instead.
  const advanceTime = (minutes: number) => {
    const next = dayjs(context.at).add(minutes, 'minute')
    const time = next.hour() < 18 ? next : next.add(1, 'day').hour(8)
    // Nothing is dated today: the step follows the previous one after a few minutes.
    context.at = formatTime(time.isBefore(today) ? time : dayjs(context.at).add(1 + (minutes % 20), 'minute'))
  }
  // Open tasks are read anew each round, since completing one can close others and create new
  // ones.
  for (let n = 0; n < steps && openTasks(affair)[0]; n++) {
    advanceTime(47 + ((i * 31 + n * 17) % 100))
    completeTask(context, affair, openTasks(affair)[0]!, { opinion: pick(opinionTexts, i + n) })
  }
  if (i % 4 === 3 && affair.opinions.length > 1) addReplies(context, affair)
  const [task] = openTasks(affair)
  const lacksDetails = task && steps === 0 && i % 5 === 0
  // Only an affair still waiting at its first step after the start can go back to the starter this
  // way.
  if (lacksDetails && returnTargets(context, affair, task).PreviousNode?.[0]?.step.id === startStep) {
    advanceTime(35)
    sendBack(context, affair, task, { opinion: '请补充说明后再提交' }, { [startStep]: [starter.id] })
  }
  return affair
}

function sampleAffairs(world: World): Affair[] {
  const units = people(world).units.filter(({ id }) => id === 'u1001' || id === 'u1002')
  return units.flatMap((unit) =>
    flows.flatMap((flow) => {
      const tenant = { world, unit }
      // Users start affairs for newer records themselves.
      const records = recordsOf(tenant, flow.form).filter(({ created }) => created < day())
      // The index and the count both refer to the filtered list; `progressOf` needs that to
      // recognise the last record.
      return records
        .map((record, i) => createSampleAffair(tenant, flow, record, i, records.length))
        .filter((affair) => affair !== undefined)
    }),
  )
}

export const affairs = perWorld((world): Affair[] => sampleAffairs(world))
