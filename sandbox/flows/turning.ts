import type { Affair, Task } from '../affairs'
import { refuse } from '../frame'
import type { Seat } from '../people'
import { findFlow } from './catalogue'
import { startStep, type Step } from './flow'
import { firstStep, stepOf, stepsAfter } from './road'
import { finish, give, note, openTasks, seatOf, type Scene, type Words } from './scene'
import { mark, type Destinations } from './steps'

/** A step that an affair may go back to, with those who handled it. */
export interface Earlier {
  step: Step
  seats: Seat[]
}

function handlersBefore({ world }: Pick<Scene, 'world'>, affair: Affair, step: Step): Earlier {
  const ids = affair.tasks.filter((task) => task.step === step.id && task.state === 'done').map(({ seat }) => seat)
  return { step, seats: [...new Set(ids)].map((id) => seatOf({ world }, id)) }
}

/** The task that handed over to the step of this one; those that were only handed on lie in between. */
export function handedBy(affair: Affair, task: Task): Task | undefined {
  const before = affair.tasks.find(({ id }) => id === task.from)
  return before?.step === task.step ? handedBy(affair, before) : before
}

type Group = 'PreviousNode' | 'StartNode' | 'AssignNode'
/** Where the rules of a step let its affair go back to. */
export function waysBack(scene: Pick<Scene, 'world'>, affair: Affair, task: Task): Partial<Record<Group, Earlier[]>> {
  const flow = findFlow(affair.flow)
  const { back, backTo, kind } = stepOf(flow, task.step)!
  if (kind === 'read' || kind === 'start') return {}
  const at = (id: string | undefined) => {
    const step = id ? stepOf(flow, id) : undefined
    const earlier = step && handlersBefore(scene, affair, step)
    return earlier?.seats.length ? [earlier] : []
  }
  const passed = [...new Set(affair.tasks.filter(({ state, step }) => state === 'done' && step !== task.step).map(({ step }) => step))]
  const isBefore = (id: string) => id !== startStep && stepsAfter(flow, id).some((step) => step.id === task.step)
  const groups = {
    PreviousNode: () => at(handedBy(affair, task)?.step),
    StartNode: () => at(startStep),
    AssignNode: () => (backTo ? at(backTo) : passed.filter(isBefore).flatMap(at)),
  }
  const open: Group[] = { before: ['PreviousNode'], starter: ['StartNode'], named: ['AssignNode'], ask: Object.keys(groups) }[
    back
  ] as Group[]
  return Object.fromEntries(open.map((name) => [name, groups[name]()] as const).filter(([, steps]) => steps.length))
}

/** Sends an affair back to one of the steps before; whatever lies behind that is void. */
export function sendBack(scene: Scene, affair: Affair, task: Task, words: Words, chosen: Destinations): void {
  const [[id = '', seats = []] = []] = Object.entries(chosen)
  const earlier = Object.values(waysBack(scene, affair, task))
    .flat()
    .find(({ step }) => step.id === id)
  if (!earlier) refuse(id ? '不能退回到该节点' : '请选择退回的节点')
  const { step } = earlier!
  const known = earlier!.seats.map((seat) => seat.id)
  if (!seats.length || seats.some((seat) => !known.includes(seat))) refuse(`请为节点（${step.name}）选择处理人`)
  const flow = findFlow(affair.flow)
  finish(scene, task)
  note(scene, affair, task, stepOf(flow, task.step)!.kind === 'approve' ? 'refuse' : 'back', words)
  const behind = stepsAfter(flow, step.id).map((it) => it.id)
  for (const other of openTasks(affair)) if (behind.includes(other.step)) finish(scene, other, 'gone')
  seats.forEach((seat) => give(scene, affair, step.id, seat, task))
}

/** Takes a step back that one has just made, as long as nobody has gone on from it. */
export function recall(scene: Scene, affair: Affair, task: Task): void {
  const flow = findFlow(affair.flow)
  if (affair.state !== 'running') refuse('流程已结束，不能取回')
  if (openTasks(affair, task.step).some(({ seat }) => seat === task.seat)) refuse('该事项仍在您的待办中')
  const behind = stepsAfter(flow, task.step).map(({ id }) => id)
  const later = affair.tasks.slice(affair.tasks.indexOf(task) + 1).filter(({ step, from }) => behind.includes(step) || from === task.id)
  const isHandled = later.some(({ state, step }) => state === 'done' && stepOf(flow, step)!.kind !== 'read')
  if (isHandled || task.state !== 'done') refuse('下一节点已处理，不能取回')
  later.filter(({ state }) => state === 'open').forEach((other) => finish(scene, other, 'gone'))
  give({ ...scene, tell: undefined }, affair, task.step, task.seat, task)
  note(scene, affair, task, 'recall', {})
}

/** Ends an affair that its starter doesn't want any more. */
export function revoke(scene: Scene, affair: Affair): void {
  if (affair.state !== 'running') refuse('流程已结束，不能撤销')
  if (!findFlow(affair.flow).isRevocable) refuse('该流程不允许撤销')
  openTasks(affair).forEach((task) => finish(scene, task, 'gone'))
  affair.state = 'stopped'
  note(
    scene,
    affair,
    affair.tasks.find(({ step }) => step === firstStep.id)!,
    'revoke',
    {},
  )
  mark(scene, affair)
}

/** Hands a task on to somebody else; of several the first one handles it. */
export function transfer(scene: Scene, affair: Affair, task: Task, to: string[], words: Words): void {
  const { kind } = stepOf(findFlow(affair.flow), task.step)!
  if (kind !== 'work' && kind !== 'approve') refuse('该事项不能转交')
  if (!to.length) refuse('请选择流程接收人')
  if (to.includes(task.seat)) refuse('不能转交给自己')
  const holders = openTasks(affair, task.step).map(({ seat }) => seat)
  if (to.some((seat) => holders.includes(seat))) refuse('所选人员已在处理该事项')
  if (to.some((id) => seatOf(scene, id)?.unit !== scene.unit.id)) refuse('所选人员不在本企业')
  finish(scene, task)
  note(scene, affair, task, 'transfer', words)
  to.forEach((seat) => give(scene, affair, task.step, seat, task))
}
