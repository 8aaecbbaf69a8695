import type { Affair, Task } from '../affairs'
import type { Place } from '../forms/fields'
import { newRecord, reader, type FormRecord } from '../forms/records'
import { refuse } from '../frame'
import { payments } from '../payments'
import type { Seat } from '../people'
import { findFlow } from './catalogue'
import { startStep, type Flow, type Step } from './flow'
import { stepOf, targetsAfter, type Progress, type Target } from './road'
import { finish, give, note, now, openTasks, recordOf, seatOf, type Scene, type Words } from './scene'

/** Step id → the identities that handle it; "end" has none. */
export type Destinations = Record<string, string[]>

const acts = { start: 'start', work: 'submit', approve: 'approve', read: 'read' } as const
const everybody = ({ mode }: Step) => mode === 'all' || mode === 'first'

/** Whether the affair goes on once this task is done, or waits for others at the same step. */
const isLast = (affair: Affair, task: Task, { id, mode }: Step) =>
  mode === 'one' || mode === 'first' || openTasks(affair, id).every((it) => it === task)

const progressOf = (place: Place, flow: Flow, affair: Affair, step: string): Progress => ({
  read: reader(flow.form, recordOf(place, affair)),
  isOpen: ({ id }) => id !== step && openTasks(affair, id).length > 0,
})

/** Where the affair can go once this task is done; nowhere while it still waits for others. `read` has what is not stored yet. */
export function targetsOf(place: Place, affair: Affair, task: Task, read?: Progress['read']): Target[] {
  const flow = findFlow(affair.flow)
  const step = stepOf(flow, task.step)!
  if (step.kind === 'read' || !isLast(affair, task, step)) return []
  const progress = progressOf(place, flow, affair, step.id)
  return targetsAfter(flow, step.id, { ...progress, read: read ?? progress.read })
}
export const handlersOf = (place: Place, affair: Pick<Affair, 'starter'>, { who }: Step): Seat[] =>
  who.find(place, seatOf(place, affair.starter))

export const isOptional = ({ branches }: Target) => branches.some(({ byHand }) => byHand)
const idOf = ({ step }: Target) => step?.id ?? 'end'

/** The way that an affair takes by itself. */
function usualWay(scene: Scene, affair: Pick<Affair, 'starter'>, targets: Target[]): Destinations {
  const choose = scene.choose ?? (({ name }) => refuse(`请为节点（${name}）选择处理人`))
  const seatsFor = ({ step }: Target): string[] => {
    if (!step) return []
    const seats = handlersOf(scene, affair, step).map(({ id }) => id)
    return everybody(step) || seats.length === 1 ? seats : choose(step, seats)
  }
  const usual = targets.filter((target) => !isOptional(target))
  const taken = usual.length || !scene.choose ? usual : targets.slice(0, 1)
  return Object.fromEntries(taken.map((target) => [idOf(target), seatsFor(target)]))
}

/** What was chosen, if the flow allows it. */
function checked(place: Place, affair: Pick<Affair, 'starter'>, targets: Target[], chosen: Destinations): [Target, string[]][] {
  const isMissing = targets.some((target) => !isOptional(target) && !chosen[idOf(target)])
  if (isMissing || (targets.length && !Object.keys(chosen).length)) refuse('请选择下一节点')
  return Object.entries(chosen).map(([id, seats]) => {
    const target = targets.find((it) => idOf(it) === id) ?? refuse('流程已变化，请重新选择下一节点')
    const { step } = target
    if (!step) return [target, []]
    const offered = handlersOf(place, affair, step).map((seat) => seat.id)
    if (!seats.length) refuse(`请为节点（${step.name}）选择处理人`)
    if (seats.some((seat) => !offered.includes(seat))) refuse(`所选人员不能处理「${step.name}」`)
    if (step.mode === 'one' && seats.length > 1) refuse(`「${step.name}」只能选择一位处理人`)
    return [target, everybody(step) ? offered : seats]
  })
}

/** Says on the record itself how far its affair is. */
export function mark(scene: Scene, affair: Affair): void {
  const { form, tells } = findFlow(affair.flow)
  if (!tells || scene.at) return
  const record = recordOf(scene, affair)
  const { un } = form.field(tells.at)
  record.values[un] = newRecord(scene, form, { [tells.at]: tells[affair.state] }).values[un]!
  record.version++
  record.modified = now(scene)
}

function handOver(scene: Scene, affair: Affair, task: Task, to: [Target, string[]][]): void {
  const flow = findFlow(affair.flow)
  for (const [{ step, branches }, seats] of to) {
    affair.branches.push(...branches.map(({ id }) => id))
    if (step) seats.forEach((seat) => give(scene, affair, step.id, seat, task))
  }
  // What is only read holds nothing up: the affair goes on behind it at once.
  for (const [{ step }] of to) {
    if (step?.kind !== 'read') continue
    const targets = targetsAfter(flow, step.id, progressOf(scene, flow, affair, step.id))
    handOver(scene, affair, task, checked(scene, affair, targets, usualWay(scene, affair, targets)))
  }
  if (affair.state !== 'running' || to.every(([{ step }]) => step)) return
  affair.state = 'done'
  mark(scene, affair)
}

/** Starts an affair on a record; without `chosen` it goes its usual way. */
export function start(
  scene: Scene,
  flow: Flow,
  record: FormRecord,
  starter: string,
  level: number,
  words: Words,
  chosen?: Destinations,
): Affair {
  const created = now(scene)
  const affair: Affair = {
    id: scene.world.newId('a'),
    unit: scene.unit.id,
    flow: flow.id,
    record: record.id,
    state: 'running',
    level,
    starter,
    created,
    changed: created,
    tasks: [],
    opinions: [],
    files: [],
    branches: [],
  }
  const targets = targetsAfter(flow, startStep, { read: reader(flow.form, record), isOpen: () => false })
  const to = checked(scene, affair, targets, chosen ?? usualWay(scene, affair, targets))
  const task = give({ ...scene, tell: undefined }, affair, startStep, starter)
  finish(scene, task)
  note(scene, affair, task, 'start', words)
  handOver(scene, affair, task, to)
  if (affair.state === 'running') mark(scene, affair)
  return affair
}

/** Submits, approves or has read. */
export function handle(scene: Scene, affair: Affair, task: Task, words: Words, chosen?: Destinations): void {
  const step = stepOf(findFlow(affair.flow), task.step)!
  const targets = targetsOf(scene, affair, task)
  const to = checked(scene, affair, targets, chosen ?? usualWay(scene, affair, targets))
  if (step.pays && !scene.at && !payments(scene.world).get(affair.record)?.isBooked) refuse('费用尚未支付，请先支付')
  const goesOn = isLast(affair, task, step)
  finish(scene, task)
  note(scene, affair, task, acts[step.kind], words)
  if (step.kind === 'read' || !goesOn) return
  openTasks(affair, step.id).forEach((other) => finish(scene, other, 'gone'))
  handOver(scene, affair, task, to)
}
