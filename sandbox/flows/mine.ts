import { affairs, type Affair, type Task } from '../affairs'
import { findFile } from '../files'
import { recordsOf } from '../forms/records'
import { found, refuse, type Call, type World } from '../frame'
import { delegates } from '../groups/mine'
import { seatsOf, type Seat } from '../people'
import { findFlow } from './catalogue'
import { openTasks, unitOf, type Words } from './scene'

/** The identities whose tasks somebody handles: the own ones, and those of people who entrusted them. */
export const identitiesOf = ({ world }: Pick<Call, 'world'>, seats: Seat[]): string[] => {
  const own = seats.map(({ id }) => id)
  const entrusted = Object.entries(delegates(world)).filter(([, delegate]) => own.includes(delegate))
  return [...own, ...entrusted.map(([party]) => party)]
}

export interface Turn {
  affair: Affair
  task: Task
}

const newest = (a: Turn, b: Turn) => (b.task.completed ?? b.task.received).localeCompare(a.task.completed ?? a.task.received)

/** Nobody can do anything about an affair whose record was deleted. */
export const living = (world: World): Affair[] =>
  affairs(world).filter((affair) => {
    const records = recordsOf({ world, unit: unitOf(world, affair) }, findFlow(affair.flow).form)
    return records.some(({ id }) => id === affair.record)
  })

/** What waits for the caller, the newest first. */
export function todos(call: Call): Turn[] {
  const mine = identitiesOf(call, seatsOf(call))
  return living(call.world)
    .flatMap((affair) => openTasks(affair).flatMap((task) => (mine.includes(task.seat) ? [{ affair, task }] : [])))
    .sort(newest)
}

/** What the caller has handled, each affair once with the last step. */
export function handled(call: Call): Turn[] {
  const mine = seatsOf(call).map(({ id }) => id)
  return living(call.world)
    .flatMap((affair) => {
      const task = affair.tasks.findLast((it) => it.state === 'done' && it.step !== 'start' && mine.includes(it.seat))
      return task ? [{ affair, task }] : []
    })
    .sort(newest)
}

export function issued(call: Call): Affair[] {
  const mine = seatsOf(call).map(({ id }) => id)
  return living(call.world)
    .filter(({ starter }) => mine.includes(starter))
    .sort((a, b) => b.changed.localeCompare(a.changed))
}

/** The affair that a call names, for somebody who takes part in it. */
export function affairOf(call: Call, id = call.fields.instanceId): Affair {
  const affair = found(
    affairs(call.world).find((it) => it.id === id && it.unit === call.unit.id),
    '流程不存在',
  )
  const mine = identitiesOf(call, [call.seat])
  const takesPart = mine.includes(affair.starter) || affair.tasks.some(({ seat }) => mine.includes(seat))
  return takesPart ? affair : refuse('您没有查看该流程的权限')
}

/** The task that a call names, which must still wait for the caller. */
export function taskOf(call: Call, affair: Affair, id = call.fields.taskId): Task {
  const task = found(
    affair.tasks.find((it) => it.id === id),
    '待办不存在',
  )
  if (!identitiesOf(call, [call.seat]).includes(task.seat)) refuse('该事项不由您处理')
  if (task.state === 'open') return task
  if (affair.state === 'stopped') refuse('该事项已处理：流程已被发起人撤销')
  const isBack = task.state === 'gone' && ['back', 'refuse', 'recall'].includes(affair.opinions[0]!.act)
  return refuse(isBack ? '流程已回退，无需处理' : '该事项已处理，无需重复处理')
}

/** A task that the caller has handled. */
export const ownTaskOf = (call: Call, affair: Affair): Task =>
  affair.tasks.find(({ id, seat }) => id === call.fields.taskId && seat === call.seat.id) ?? refuse('只能取回自己处理过的事项')

/** Whoever handles the task of somebody who entrusted it is from then on the one who did. */
export function asOwn(call: Call, task: Task, work: () => void): void {
  const holder = task.seat
  task.seat = call.seat.id
  try {
    work()
  } catch (refusal) {
    task.seat = holder
    throw refusal
  }
}

/** What the caller says to a step, and the files he adds. */
export function wordsOf({ world, fields }: Call): Words {
  const files = (fields.bpmFiles ?? '').split(',').filter(Boolean)
  if (files.some((id) => !findFile(world, id))) refuse('附件不存在，请重新上传')
  return { opinion: fields.opinion, files }
}
