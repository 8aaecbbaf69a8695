/*
 * Takes affairs out of their normal course: sending back, recalling, revoking and transferring.
 * Each operation checks its conditions first and only then closes tasks, assigns new ones and
 * records an opinion, so a refused request leaves the affair as it was. `returnTargets` serves
 * both the page that offers the steps and `sendBack`, which checks the choice against it. Tasks
 * are linked through `from`, which `previousTask` and `recall` follow to tell what led to what.
 */
import type { Affair, Task } from '../affairs'
import { refuse } from '../core'
import type { Membership } from '../records'
import { findFlow } from './catalogue'
import { startStep, type Step } from './flow'
import { firstStep, stepOf, stepsAfter } from './routing'
import { closeTask, assignTask, addOpinion, openTasks, membershipOf, type FlowContext, type OpinionInput } from './context'
import { updateStateField, type Destinations } from './steps'

/** A step to which an affair can be sent back, with the people who handled it. */
export interface ReturnTarget {
  step: Step
  memberships: Membership[]
}

function handlersBefore({ world }: Pick<FlowContext, 'world'>, affair: Affair, step: Step): ReturnTarget {
  // Only completed tasks count, and somebody who handled the step twice is listed once: m1, m2, m1
  // gives m1, m2.
  const ids = affair.tasks.filter((task) => task.step === step.id && task.state === 'done').map(({ membership }) => membership)
  return { step, memberships: [...new Set(ids)].map((id) => membershipOf({ world }, id)) }
}

/** The task of the previous step that led to this one, skipping transfers. */
export function previousTask(affair: Affair, task: Task): Task | undefined {
  const before = affair.tasks.find(({ id }) => id === task.from)
  // If t1 was transferred as t2, both are at the same step, so the search goes on from t1 to the
  // task that led to it. The result is undefined when `from` names no task.
  return before?.step === task.step ? previousTask(affair, before) : before
}

type Group = 'PreviousNode' | 'StartNode' | 'AssignNode'
/** The steps to which the current step may send its affair back. */
export function returnTargets(context: Pick<FlowContext, 'world'>, affair: Affair, task: Task): Partial<Record<Group, ReturnTarget[]>> {
  const flow = findFlow(affair.flow)
  const { returnTo, returnStepId, kind } = stepOf(flow, task.step)!
  if (kind === 'read' || kind === 'start') return {}
  const at = (id: string | undefined) => {
    const step = id ? stepOf(flow, id) : undefined
    const earlier = step && handlersBefore(context, affair, step)
    // A step that nobody has completed is no target. The array form lets `flatMap` drop it.
    return earlier?.memberships.length ? [earlier] : []
  }
  const passed = [...new Set(affair.tasks.filter(({ state, step }) => state === 'done' && step !== task.step).map(({ step }) => step))]
  // Keeps only steps that the current one comes after, so a completed step of a parallel branch
  // isn't offered. The start has its own group.
  const isBefore = (id: string) => id !== startStep && stepsAfter(flow, id).some((step) => step.id === task.step)
  const groups = {
    PreviousNode: () => at(previousTask(affair, task)?.step),
    StartNode: () => at(startStep),
    AssignNode: () => (returnStepId ? at(returnStepId) : passed.filter(isBefore).flatMap(at)),
  }
  // `ask` opens all three groups. They are functions, so only the open ones are worked out.
  const open: Group[] = { before: ['PreviousNode'], starter: ['StartNode'], named: ['AssignNode'], ask: Object.keys(groups) }[
    returnTo
  ] as Group[]
  return Object.fromEntries(open.map((name) => [name, groups[name]()] as const).filter(([, steps]) => steps.length))
}

/** Sends an affair back to an earlier step, and closes the open tasks of the steps after it. */
export function sendBack(context: FlowContext, affair: Affair, task: Task, input: OpinionInput, chosen: Destinations): void {
  // Only the first chosen node counts; with none, `id` is empty and the refusal asks for a choice.
  const [[id = '', memberships = []] = []] = Object.entries(chosen)
  const earlier = Object.values(returnTargets(context, affair, task))
    .flat()
    .find(({ step }) => step.id === id)
  if (!earlier) refuse(id ? '不能退回到该节点' : '请选择退回的节点')
  const { step } = earlier!
  const known = earlier!.memberships.map((membership) => membership.id)
  if (!memberships.length || memberships.some((membership) => !known.includes(membership))) refuse(`请为节点（${step.name}）选择处理人`)
  const flow = findFlow(affair.flow)
  // Must come before the loop below, which would otherwise find this task still open and close it
  // as `gone`.
  closeTask(context, task)
  addOpinion(context, affair, task, stepOf(flow, task.step)!.kind === 'approve' ? 'refuse' : 'back', input)
  // Counted from the step returned to, so open tasks in parallel branches after it are closed too,
  // not just those on the current path.
  const laterSteps = stepsAfter(flow, step.id).map((it) => it.id)
  for (const other of openTasks(affair)) if (laterSteps.includes(other.step)) closeTask(context, other, 'gone')
  memberships.forEach((membership) => assignTask(context, affair, step.id, membership, task))
}

/** Gives a completed task back to its assignee, as long as no later step has been handled. */
export function recall(context: FlowContext, affair: Affair, task: Task): void {
  const flow = findFlow(affair.flow)
  if (affair.state !== 'running') refuse('流程已结束，不能取回')
  if (openTasks(affair, task.step).some(({ membership }) => membership === task.membership)) refuse('该事项仍在您的待办中')
  const laterSteps = stepsAfter(flow, task.step).map(({ id }) => id)
  // Matching `from` as well catches a transferred task, which stays at the same step and so isn't
  // among the later ones. The slice relies on tasks standing in the order they were assigned.
  const later = affair.tasks.slice(affair.tasks.indexOf(task) + 1).filter(({ step, from }) => laterSteps.includes(step) || from === task.id)
  // A completed `read` task doesn't prevent the recall, since the affair never waited for it.
  const isHandled = later.some(({ state, step }) => state === 'done' && stepOf(flow, step)!.kind !== 'read')
  if (isHandled || task.state !== 'done') refuse('下一节点已处理，不能取回')
  later.filter(({ state }) => state === 'open').forEach((other) => closeTask(context, other, 'gone'))
  // The caller asked for the task himself, so he gets no notice of it.
  assignTask({ ...context, notifyAssignee: undefined }, affair, task.step, task.membership, task)
  addOpinion(context, affair, task, 'recall', {})
}

/** Ends an affair at the starter's request. */
export function revoke(context: FlowContext, affair: Affair): void {
  if (affair.state !== 'running') refuse('流程已结束，不能撤销')
  if (!findFlow(affair.flow).isRevocable) refuse('该流程不允许撤销')
  openTasks(affair).forEach((task) => closeTask(context, task, 'gone'))
  // Set before `updateStateField` is called, so that it receives the affair as already stopped.
  affair.state = 'stopped'
  addOpinion(
    context,
    affair,
    affair.tasks.find(({ step }) => step === firstStep.id)!,
    'revoke',
    {},
  )
  updateStateField(context, affair)
}

/** Transfers a task to others. At a step for one person, the first of them handles it. */
export function transfer(context: FlowContext, affair: Affair, task: Task, to: string[], input: OpinionInput): void {
  const { kind } = stepOf(findFlow(affair.flow), task.step)!
  if (kind !== 'work' && kind !== 'approve') refuse('该事项不能转交')
  if (!to.length) refuse('请选择流程接收人')
  // Comes before the check of the holders, who include the caller while his task is open, so that
  // he gets the more fitting message.
  if (to.includes(task.membership)) refuse('不能转交给自己')
  const holders = openTasks(affair, task.step).map(({ membership }) => membership)
  if (to.some((membership) => holders.includes(membership))) refuse('所选人员已在处理该事项')
  // An unknown id gives undefined here and is refused like a member of another unit.
  if (to.some((id) => membershipOf(context, id)?.unit !== context.unit.id)) refuse('所选人员不在本企业')
  closeTask(context, task)
  addOpinion(context, affair, task, 'transfer', input)
  // Each recipient gets a task of his own at the same step, with the transferred one as its
  // origin.
  to.forEach((membership) => assignTask(context, affair, task.step, membership, task))
}
