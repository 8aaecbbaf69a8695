import type { Act, Affair, Task } from '../affairs'
import type { Tenant, FormRecord } from '../forms/fields'
import { recordsOf } from '../forms/records'
import { ensureFound, type World } from '../core'
import { people } from '../people'
import type { Person, Membership, Unit } from '../records'
import { timestamp } from '../sample'
import { findFlow } from './catalogue'
import type { Step } from './flow'
import { stepOf } from './routing'

/** The enterprise of an affair, and how its steps are handled. */
export interface FlowContext extends Tenant {
  /** Time of the step, only for sample affairs: no status field is updated and no payment checked. */
  at?: string
  /** Selects assignees if several people could handle a step; without it the user must. */
  choose?: (step: Step, memberships: string[]) => string[]
  /** Called for every task that needs a notice. */
  notifyAssignee?: (affair: Affair, task: Task) => void
}
/** A user's comment and files at a step. */
export interface OpinionInput {
  opinion?: string
  /** File ids. */
  files?: string[]
}

export const now = ({ at }: FlowContext): string => at ?? timestamp()
export const membershipOf = ({ world }: Pick<Tenant, 'world'>, id: string): Membership =>
  people(world).memberships.find((membership) => membership.id === id)!
export const personAt = (world: World, membership: string): Person => {
  const { person } = membershipOf({ world }, membership)
  return people(world).persons.find(({ id }) => id === person)!
}
export const unitOf = (world: World, { unit }: Affair): Unit => people(world).units.find(({ id }) => id === unit)!
export const recordOf = (tenant: Tenant, { flow, record }: Affair): FormRecord =>
  ensureFound(
    recordsOf(tenant, findFlow(flow).form).find(({ id }) => id === record),
    '流程的数据不存在，可能已被删除',
  )
export const openTasks = ({ tasks }: Affair, step?: string): Task[] =>
  tasks.filter((task) => task.state === 'open' && (!step || task.step === step))

export function assignTask(context: FlowContext, affair: Affair, step: string, membership: string, from?: Task): Task {
  const { world } = context
  const task: Task = {
    id: world.newId('t'),
    message: world.newId('m'),
    step,
    membership,
    state: 'open',
    received: now(context),
    from: from?.id,
  }
  affair.tasks.push(task)
  context.notifyAssignee?.(affair, task)
  return task
}

export function closeTask(context: FlowContext, task: Task, state: 'done' | 'gone' = 'done'): void {
  task.state = state
  task.completed = now(context)
}

/** Records what the assignee of a task did, with comment and files. */
export function addOpinion(context: FlowContext, affair: Affair, task: Task, act: Act, { opinion = '', files = [] }: OpinionInput): void {
  const at = now(context)
  const { id, membership, step } = task
  affair.opinions.unshift({ id: context.world.newId('o'), task: id, membership, step, act, text: opinion, at, replies: [] })
  affair.files.push(...files.map((file) => ({ file, membership, at })))
  affair.changed = at
}

export const stepName = ({ flow }: Pick<Affair, 'flow'>, step: string): string => stepOf(findFlow(flow), step)!.name
