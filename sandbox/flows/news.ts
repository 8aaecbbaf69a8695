import type { AffairMessage } from '../../src/http/groups/affair'
import type { Affair, Task } from '../affairs'
import { perWorld, type Call, type World } from '../frame'
import { delegates } from '../groups/mine'
import { tell } from '../sockets'
import { asMessage } from './rows'
import { seatOf, type Scene } from './scene'

/** A notice as the chat host gets it for every new to-do; a tap on it opens the affair. */
export interface Notice {
  fromId: 'system'
  convType: 1
  resultData: { action: 'goPending'; entity: AffairMessage }
}
/** By person, the newest last. */
export const notices = perWorld((): Record<string, Notice[]> => ({}))

function announce(world: World, affair: Affair, task: Task): void {
  const notice: Notice = { fromId: 'system', convType: 1, resultData: { action: 'goPending', entity: asMessage(world, { affair, task }) } }
  const delegate = delegates(world)[task.seat]
  for (const seat of [task.seat, ...(delegate ? [delegate] : [])]) {
    const { person } = seatOf({ world }, seat)
    ;(notices(world)[person] ??= []).push(notice)
    tell(world, person, notice)
  }
}

/** Where a call takes an affair further. */
export const sceneOf = ({ world, unit }: Pick<Call, 'world' | 'unit'>): Scene => ({
  world,
  unit,
  tell: (affair, task) => announce(world, affair, task),
})
