import type { Affair, Task } from '../affairs'
import { affairs } from './samples'
import { findFile } from '../files'
import { recordsOf } from '../forms/records'
import { ensureFound, refuse, type Call, type World } from '../core'
import { delegates } from '../groups/mine'
import { membershipsOf } from '../people'
import type { Membership } from '../records'
import { findFlow } from './catalogue'
import { openTasks, unitOf, type OpinionInput } from './context'

/** The memberships whose tasks a user handles: their own, and those that were delegated to them. */
export const identitiesOf = ({ world }: Pick<Call, 'world'>, memberships: Membership[]): string[] => {
  const own = memberships.map(({ id }) => id)
  const entrusted = Object.entries(delegates(world)).filter(([, delegate]) => own.includes(delegate))
  return [...own, ...entrusted.map(([party]) => party)]
}

export interface Todo {
  affair: Affair
  task: Task
}

const newest = (a: Todo, b: Todo) => (b.task.completed ?? b.task.received).localeCompare(a.task.completed ?? a.task.received)

/** Without the affairs whose record was deleted: they can't be handled. */
export const affairsWithRecord = (world: World): Affair[] =>
  affairs(world).filter((affair) => {
    const records = recordsOf({ world, unit: unitOf(world, affair) }, findFlow(affair.flow).form)
    return records.some(({ id }) => id === affair.record)
  })

/** The caller's to-dos, newest first. */
export function todos(call: Call): Todo[] {
  const ownMembershipIds = identitiesOf(call, membershipsOf(call))
  return affairsWithRecord(call.world)
    .flatMap((affair) => openTasks(affair).flatMap((task) => (ownMembershipIds.includes(task.membership) ? [{ affair, task }] : [])))
    .sort(newest)
}

/** The affairs that the caller has handled, each once with the last step. */
export function handled(call: Call): Todo[] {
  const ownMembershipIds = membershipsOf(call).map(({ id }) => id)
  return affairsWithRecord(call.world)
    .flatMap((affair) => {
      const task = affair.tasks.findLast((it) => it.state === 'done' && it.step !== 'start' && ownMembershipIds.includes(it.membership))
      return task ? [{ affair, task }] : []
    })
    .sort(newest)
}

export function issued(call: Call): Affair[] {
  const ownMembershipIds = membershipsOf(call).map(({ id }) => id)
  return affairsWithRecord(call.world)
    .filter(({ starter }) => ownMembershipIds.includes(starter))
    .sort((a, b) => b.changed.localeCompare(a.changed))
}

/** The affair that the request names; only participants may access it. */
export function affairOf(call: Call, id = call.fields.instanceId): Affair {
  const affair = ensureFound(
    affairs(call.world).find((it) => it.id === id && it.unit === call.unit.id),
    '流程不存在',
  )
  const ownMembershipIds = identitiesOf(call, [call.membership])
  const takesPart =
    ownMembershipIds.includes(affair.starter) || affair.tasks.some(({ membership }) => ownMembershipIds.includes(membership))
  return takesPart ? affair : refuse('您没有查看该流程的权限')
}

/** The task that the request names; it must be open and the caller's to handle. */
export function taskOf(call: Call, affair: Affair, id = call.fields.taskId): Task {
  const task = ensureFound(
    affair.tasks.find((it) => it.id === id),
    '待办不存在',
  )
  if (!identitiesOf(call, [call.membership]).includes(task.membership)) refuse('该事项不由您处理')
  if (task.state === 'open') return task
  if (affair.state === 'stopped') refuse('该事项已处理：流程已被发起人撤销')
  const isBack = task.state === 'gone' && ['back', 'refuse', 'recall'].includes(affair.opinions[0]!.act)
  return refuse(isBack ? '流程已回退，无需处理' : '该事项已处理，无需重复处理')
}

/** The task that the request names; it must be the caller's own. */
export const ownTaskOf = (call: Call, affair: Affair): Task =>
  affair.tasks.find(({ id, membership }) => id === call.fields.taskId && membership === call.membership.id) ??
  refuse('只能取回自己处理过的事项')

/** A delegate who handles a task becomes its assignee, unless that fails. */
export function asAssignee(call: Call, task: Task, work: () => void): void {
  const holder = task.membership
  task.membership = call.membership.id
  try {
    work()
  } catch (refusal) {
    task.membership = holder
    throw refusal
  }
}

/** The caller's comment and files. */
export function opinionInputOf({ world, fields }: Call): OpinionInput {
  const files = (fields.bpmFiles ?? '').split(',').filter(Boolean)
  if (files.some((id) => !findFile(world, id))) refuse('附件不存在，请重新上传')
  return { opinion: fields.opinion, files }
}
