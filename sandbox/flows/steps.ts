import type { Affair, Opinion, Task } from '../affairs'
import type { Place } from '../forms/fields'
import { newRecord, reader, recordsOf, type FormRecord } from '../forms/records'
import { found, refuse, type World } from '../frame'
import { people, type Person, type Seat } from '../people'
import { moment } from '../sample'
import { findFlow } from './catalogue'
import { startStep, type Flow, type Step } from './flow'
import { stepOf, targetsAfter, type Progress, type Target } from './road'

/** Where an affair is taken further. */
export interface Scene extends Place {
  /** Sample affairs lie in the past; their records already say how far they are. */
  at?: string
  /** Hears of every task that somebody gets. */
  tell?: (affair: Affair, task: Task) => void
}
/** Step id → the identities that handle it; "end" has none. */
export type Destinations = Record<string, string[]>
export interface Words {
  opinion?: string
  files?: string[]
}

const now = ({ at }: Scene) => at ?? moment()
export const recordOf = (place: Place, { flow, record }: Affair): FormRecord =>
  found(
    recordsOf(place, findFlow(flow).form).find(({ id }) => id === record),
    '数据不存在',
  )
export const seatOf = ({ world }: Pick<Place, 'world'>, id: string): Seat => people(world).seats.find((seat) => seat.id === id)!
export const personAt = (world: World, seat: string): Person => {
  const { persons } = people(world)
  return persons.find(({ id }) => id === seatOf({ world }, seat).person)!
}
export const openTasks = ({ tasks }: Affair, step?: string): Task[] =>
  tasks.filter((task) => task.state === 'open' && (!step || task.step === step))

const opinionTypes = { start: 1, work: 2, approve: 4, read: 6 } as const
function note(scene: Scene, affair: Affair, task: Task, type: number, { opinion = '', files = [] }: Words): void {
  const { world } = scene
  const at = now(scene)
  const made: Opinion = { id: world.newId('o'), task: task.id, seat: task.seat, step: task.step, type, text: opinion, at, replies: [] }
  affair.opinions.unshift(made)
  affair.files.push(...files.map((file) => ({ file, seat: task.seat, at })))
  affair.changed = at
}

function finish(scene: Scene, task: Task, state: 'done' | 'gone' = 'done'): void {
  task.state = state
  task.completed = now(scene)
}

function give(scene: Scene, affair: Affair, step: string, seat: string, from?: Task): Task {
  const { world } = scene
  const task: Task = { id: world.newId('t'), message: world.newId('m'), step, seat, state: 'open', received: now(scene), from: from?.id }
  affair.tasks.push(task)
  scene.tell?.(affair, task)
  return task
}

/** Whether the affair goes on once this task is done, or waits for others at the same step. */
const isLast = (affair: Affair, task: Task, step: Step) =>
  step.mode === 'one' || step.mode === 'first' || openTasks(affair, step.id).every((it) => it === task)

const progressOf = (place: Place, flow: Flow, affair: Affair, task: Task): Progress => ({
  read: reader(flow.form, recordOf(place, affair)),
  isOpen: (step) => step.id !== task.step && openTasks(affair, step.id).length > 0,
})

/** Where the affair can go once this task is done; nowhere while it still waits for others. */
export function targetsOf(place: Place, affair: Affair, task: Task, read?: Progress['read']): Target[] {
  const flow = findFlow(affair.flow)
  const step = stepOf(flow, task.step)!
  if (step.kind === 'read' || !isLast(affair, task, step)) return []
  const progress = progressOf(place, flow, affair, task)
  return targetsAfter(flow, step.id, { ...progress, read: read ?? progress.read })
}
export const handlersOf = (place: Place, affair: Pick<Affair, 'starter'>, step: Step): Seat[] =>
  step.who(place, seatOf(place, affair.starter))

const isChosenAnyway = ({ branches }: Target) => !branches.some(({ byHand }) => byHand)
/** The way that an affair takes by itself; `choose` decides where several people could handle a step. */
export function usualWay(
  place: Place,
  affair: Pick<Affair, 'starter'>,
  targets: Target[],
  choose: (step: Step, seats: string[]) => string[] = (step) => refuse(`请为节点（${step.name}）选择处理人`),
): Destinations {
  return Object.fromEntries(
    targets.filter(isChosenAnyway).map(({ step }) => {
      if (!step) return ['end', []]
      const seats = handlersOf(place, affair, step).map(({ id }) => id)
      const everybody = step.mode === 'all' || step.mode === 'first'
      return [step.id, everybody || seats.length === 1 ? seats : choose(step, seats)]
    }),
  )
}

function checked(place: Place, affair: Affair, targets: Target[], chosen: Destinations): [Target, string[]][] {
  if (targets.length && !Object.keys(chosen).length) refuse('请选择下一节点')
  return Object.entries(chosen).map(([id, seats]) => {
    const target = targets.find(({ step }) => (step?.id ?? 'end') === id) ?? refuse('流程已变化，请重新选择下一节点')
    const { step } = target
    if (!step) return [target, []]
    const offered = handlersOf(place, affair, step).map((seat) => seat.id)
    if (!seats.length) refuse(`请为节点（${step.name}）选择处理人`)
    if (seats.some((seat) => !offered.includes(seat))) refuse(`所选人员不能处理「${step.name}」`)
    if (step.mode === 'one' && seats.length > 1) refuse(`「${step.name}」只能选择一位处理人`)
    return [target, step.mode === 'all' || step.mode === 'first' ? offered : seats]
  })
}

/** Says on the record itself how far its affair is. */
function mark(scene: Scene, affair: Affair): void {
  const { form, tells } = findFlow(affair.flow)
  if (!tells || scene.at) return
  const record = recordOf(scene, affair)
  const { un } = form.field(tells.at)
  record.values[un] = newRecord(scene, form, { [tells.at]: tells[affair.state] }).values[un]!
  record.version++
  record.modified = now(scene)
}

function end(scene: Scene, affair: Affair, state: 'done' | 'stopped'): void {
  affair.state = state
  affair.changed = now(scene)
  mark(scene, affair)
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
    const targets = targetsAfter(flow, step.id, progressOf(scene, flow, affair, { ...task, step: step.id }))
    handOver(scene, affair, task, checked(scene, affair, targets, usualWay(scene, affair, targets)))
  }
  if (to.some(([{ step }]) => !step) && affair.state === 'running') end(scene, affair, 'done')
}

/** Starts an affair on a record; `chosen` is where it goes first. */
export function start(
  scene: Scene,
  flow: Flow,
  record: FormRecord,
  starter: string,
  level: number,
  words: Words,
  chosen?: Destinations,
): Affair {
  const { world, unit } = scene
  const created = now(scene)
  const affair: Affair = {
    id: world.newId('a'),
    unit: unit.id,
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
  const task = give({ ...scene, tell: undefined }, affair, startStep, starter)
  const targets = targetsOf(scene, affair, task)
  const to = checked(scene, affair, targets, chosen ?? usualWay(scene, affair, targets))
  finish(scene, task)
  note(scene, affair, task, opinionTypes.start, words)
  handOver(scene, affair, task, to)
  if (affair.state === 'running') mark(scene, affair)
  return affair
}

/** Submits, approves or has read. */
export function handle(scene: Scene, affair: Affair, task: Task, words: Words, chosen?: Destinations): void {
  const step = stepOf(findFlow(affair.flow), task.step)!
  const targets = targetsOf(scene, affair, task)
  const to = checked(scene, affair, targets, chosen ?? usualWay(scene, affair, targets))
  finish(scene, task)
  note(scene, affair, task, opinionTypes[step.kind], words)
  if (step.kind === 'read') return
  if (isLast(affair, task, step)) openTasks(affair, step.id).forEach((other) => finish(scene, other, 'gone'))
  handOver(scene, affair, task, to)
}
