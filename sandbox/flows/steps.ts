/*
 * Moves affairs forward: it finds the possible next steps, settles who handles them, hands out the
 * tasks and ends the affair when the road does. Starting an affair and completing a task take the
 * same path: targets from the routing, destinations chosen or by default, validation, then closing
 * the task, noting the opinion and assigning what follows. Validation comes before the first
 * change, so a refused choice leaves the affair as it was. Read-only steps are passed at once, by
 * a recursion that takes the default destinations.
 */
import type { Affair, Task } from '../affairs'
import type { Tenant, FormRecord } from '../forms/fields'
import { newRecord, reader } from '../forms/records'
import { refuse } from '../core'
import { payments } from '../payments'
import type { Membership } from '../records'
import { findFlow } from './catalogue'
import { startStep, type Flow, type Step } from './flow'
import { stepOf, targetsAfter, type Progress, type Target } from './routing'
import { closeTask, assignTask, addOpinion, now, openTasks, recordOf, membershipOf, type FlowContext, type OpinionInput } from './context'

/** Step id → ids of the members who handle it; empty for "end". */
export type Destinations = Record<string, string[]>

const actOfStepKind = { start: 'start', work: 'submit', approve: 'approve', read: 'read' } as const
/**
 * In both modes every possible handler gets a task. They differ in `completesStep`: 'first' is
 * done with one of them, 'all' waits for the last.
 */
const isForEveryone = ({ mode }: Step) => mode === 'all' || mode === 'first'

/** False while others at the step must still act. */
const completesStep = (affair: Affair, task: Task, { id, mode }: Step) =>
  mode === 'one' || mode === 'first' || openTasks(affair, id).every((it) => it === task)

const progressOf = (tenant: Tenant, flow: Flow, affair: Affair, step: string): Progress => ({
  read: reader(flow.form, recordOf(tenant, affair)),
  // The step itself doesn't count as open: its current task is still open when the targets are
  // computed, and would otherwise keep the end of its branch waiting for itself.
  isOpen: ({ id }) => id !== step && openTasks(affair, id).length > 0,
})

/** The possible next steps; none while others at the step must still act. `read` has values that aren't stored yet. */
export function targetsOf(tenant: Tenant, affair: Affair, task: Task, read?: Progress['read']): Target[] {
  const flow = findFlow(affair.flow)
  const step = stepOf(flow, task.step)!
  // A read step has no targets because the affair already went on when the step was assigned.
  if (step.kind === 'read' || !completesStep(affair, task, step)) return []
  const progress = progressOf(tenant, flow, affair, step.id)
  return targetsAfter(flow, step.id, { ...progress, read: read ?? progress.read })
}
/**
 * The rule is applied to the starter's membership, not to that of whoever completes the step.
 */
export const handlersOf = (tenant: Tenant, affair: Pick<Affair, 'starter'>, { assigneeRule }: Step): Membership[] =>
  assigneeRule.find(tenant, membershipOf(tenant, affair.starter))

/**
 * One manual branch at any depth of nested forks makes the target optional.
 */
export const isOptional = ({ branches }: Target) => branches.some(({ isManual }) => isManual)
const idOf = ({ step }: Target) => step?.id ?? 'end'

/** The next steps and assignees if the user selected none. */
function defaultDestinations(context: FlowContext, affair: Pick<Affair, 'starter'>, targets: Target[]): Destinations {
  const choose = context.choose ?? (({ name }) => refuse(`请为节点（${name}）选择处理人`))
  const membershipsFor = ({ step }: Target): string[] => {
    if (!step) return []
    const memberships = handlersOf(context, affair, step).map(({ id }) => id)
    // A choice is needed only where the step isn't for everyone and there isn't exactly one
    // candidate. With three candidates `choose` decides, or refuses if the context has none.
    return isForEveryone(step) || memberships.length === 1 ? memberships : choose(step, memberships)
  }
  const requiredTargets = targets.filter((target) => !isOptional(target))
  // If all targets are optional, a context with `choose` takes the first. Otherwise the result
  // stays empty, and `validateDestinations` then asks the user to select a step.
  const selectedTargets = requiredTargets.length || !context.choose ? requiredTargets : targets.slice(0, 1)
  return Object.fromEntries(selectedTargets.map((target) => [idOf(target), membershipsFor(target)]))
}

/** Validates the selected steps and assignees. */
function validateDestinations(
  tenant: Tenant,
  affair: Pick<Affair, 'starter'>,
  targets: Target[],
  chosen: Destinations,
): [Target, string[]][] {
  // The end has an empty list, which is truthy, so this finds only targets that are absent from
  // `chosen`. No targets and no choice is valid and gives an empty result.
  const isMissing = targets.some((target) => !isOptional(target) && !chosen[idOf(target)])
  if (isMissing || (targets.length && !Object.keys(chosen).length)) refuse('请选择下一节点')
  return Object.entries(chosen).map(([id, memberships]) => {
    const target = targets.find((it) => idOf(it) === id) ?? refuse('流程已变化，请重新选择下一节点')
    const { step } = target
    if (!step) return [target, []]
    // Handlers are determined again here, so a submitted selection is checked against the present
    // ones. For a step that is for everyone the selection is only checked, and all handlers are
    // returned.
    const offered = handlersOf(tenant, affair, step).map((membership) => membership.id)
    if (!memberships.length) refuse(`请为节点（${step.name}）选择处理人`)
    if (memberships.some((membership) => !offered.includes(membership))) refuse(`所选人员不能处理「${step.name}」`)
    if (step.mode === 'one' && memberships.length > 1) refuse(`「${step.name}」只能选择一位处理人`)
    return [target, isForEveryone(step) ? offered : memberships]
  })
}

/** Shows the affair's status in a field of its record. */
export function updateStateField(context: FlowContext, affair: Affair): void {
  const { form, stateField } = findFlow(affair.flow)
  // With `at` set the record already shows how far the affair is, so it must not change.
  if (!stateField || context.at) return
  const record = recordOf(context, affair)
  const { un } = form.field(stateField.at)
  // A temporary record brings the state into stored form; only this one value is taken from it.
  record.values[un] = newRecord(context, form, { [stateField.at]: stateField[affair.state] }).values[un]!
  record.version++
  record.modified = now(context)
}

/**
 * All tasks are assigned before any read step is passed. A read step at the end of a branch asks
 * whether other branches are open, and would leave the fork too early if their tasks didn't exist
 * yet.
 */
function assignNextSteps(context: FlowContext, affair: Affair, task: Task, to: [Target, string[]][]): void {
  const flow = findFlow(affair.flow)
  for (const [{ step, branches }, memberships] of to) {
    affair.branches.push(...branches.map(({ id }) => id))
    if (step) memberships.forEach((membership) => assignTask(context, affair, step.id, membership, task))
  }
  // Read-only steps don't block: the affair continues at once.
  for (const [{ step }] of to) {
    if (step?.kind !== 'read') continue
    const targets = targetsAfter(flow, step.id, progressOf(context, flow, affair, step.id))
    // The same `task` is passed on, so tasks behind a read step count as handed over by the last
    // step that somebody really completed.
    assignNextSteps(context, affair, task, validateDestinations(context, affair, targets, defaultDestinations(context, affair, targets)))
  }
  // An empty `to` means other tasks are still awaited and the affair runs on; only a target
  // without a step ends it. The state check keeps the outer call from ending it again after the
  // recursion has.
  if (affair.state !== 'running' || to.every(([{ step }]) => step)) return
  affair.state = 'done'
  updateStateField(context, affair)
}

/** Starts an affair on a record; without `chosen` it takes the default next steps. */
export function start(
  context: FlowContext,
  flow: Flow,
  record: FormRecord,
  starter: string,
  level: number,
  input: OpinionInput,
  chosen?: Destinations,
): Affair {
  const created = now(context)
  const affair: Affair = {
    id: context.world.newId('a'),
    unit: context.unit.id,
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
  // There are no tasks yet, so nothing can be open.
  const targets = targetsAfter(flow, startStep, { read: reader(flow.form, record), isOpen: () => false })
  const to = validateDestinations(context, affair, targets, chosen ?? defaultDestinations(context, affair, targets))
  // The start task is closed at once, so the starter isn't notified of it.
  const task = assignTask({ ...context, notifyAssignee: undefined }, affair, startStep, starter)
  closeTask(context, task)
  addOpinion(context, affair, task, 'start', input)
  assignNextSteps(context, affair, task, to)
  // If the affair has already ended, `assignNextSteps` has updated the record; a second update
  // would raise its version again.
  if (affair.state === 'running') updateStateField(context, affair)
  return affair
}

/** Submits, approves or marks as read. */
export function completeTask(context: FlowContext, affair: Affair, task: Task, input: OpinionInput, chosen?: Destinations): void {
  const step = stepOf(findFlow(affair.flow), task.step)!
  const targets = targetsOf(context, affair, task)
  // While others must still act there are no targets: the default is then empty and passes, but a
  // non-empty `chosen` is refused.
  const to = validateDestinations(context, affair, targets, chosen ?? defaultDestinations(context, affair, targets))
  if (step.paymentFields && !context.at && !payments(context.world).get(affair.record)?.isBooked) refuse('费用尚未支付，请先支付')
  const isStepCompleted = completesStep(affair, task, step)
  closeTask(context, task)
  addOpinion(context, affair, task, actOfStepKind[step.kind], input)
  if (step.kind === 'read' || !isStepCompleted) return
  // Must come before the next steps are assigned: a read step that follows in the same branch
  // would see these tasks as open and hold the affair at the end of the fork.
  openTasks(affair, step.id).forEach((other) => closeTask(context, other, 'gone'))
  assignNextSteps(context, affair, task, to)
}
