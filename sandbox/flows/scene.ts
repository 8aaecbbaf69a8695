import type { Act, Affair, Task } from '../affairs'
import type { Place } from '../forms/fields'
import { recordsOf, type FormRecord } from '../forms/records'
import { found, type World } from '../frame'
import { people, type Person, type Seat, type Unit } from '../people'
import { moment } from '../sample'
import { findFlow } from './catalogue'
import type { Step } from './flow'

/** Where an affair is taken further. */
export interface Scene extends Place {
  /** Sample affairs lie in the past; their records already say how far they are, and nobody is told. */
  at?: string
  /** Decides where several people could handle a step; without it whoever hands over has to. */
  choose?: (step: Step, seats: string[]) => string[]
  /** Told of every task that somebody gets. */
  tell?: (affair: Affair, task: Task) => void
}
/** What somebody adds to a step. */
export interface Words {
  opinion?: string
  /** File ids. */
  files?: string[]
}

export const now = ({ at }: Scene): string => at ?? moment()
export const seatOf = ({ world }: Pick<Place, 'world'>, id: string): Seat => people(world).seats.find((seat) => seat.id === id)!
export const personAt = (world: World, seat: string): Person => {
  const { person } = seatOf({ world }, seat)
  return people(world).persons.find(({ id }) => id === person)!
}
export const unitOf = (world: World, { unit }: Affair): Unit => people(world).units.find(({ id }) => id === unit)!
export const recordOf = (place: Place, { flow, record }: Affair): FormRecord =>
  found(
    recordsOf(place, findFlow(flow).form).find(({ id }) => id === record),
    '流程的数据不存在，可能已被删除',
  )
export const openTasks = ({ tasks }: Affair, step?: string): Task[] =>
  tasks.filter((task) => task.state === 'open' && (!step || task.step === step))

export function give(scene: Scene, affair: Affair, step: string, seat: string, from?: Task): Task {
  const { world } = scene
  const task: Task = { id: world.newId('t'), message: world.newId('m'), step, seat, state: 'open', received: now(scene), from: from?.id }
  affair.tasks.push(task)
  scene.tell?.(affair, task)
  return task
}

export function finish(scene: Scene, task: Task, state: 'done' | 'gone' = 'done'): void {
  task.state = state
  task.completed = now(scene)
}

/** What the holder of a task did, and what he says about it. */
export function note(scene: Scene, affair: Affair, task: Task, act: Act, { opinion = '', files = [] }: Words): void {
  const at = now(scene)
  const { id, seat, step } = task
  affair.opinions.unshift({ id: scene.world.newId('o'), task: id, seat, step, act, text: opinion, at, replies: [] })
  affair.files.push(...files.map((file) => ({ file, seat, at })))
  affair.changed = at
}
