import type { AffairMessage } from '../../src/http/groups/affair'
import type { Affair, Task } from '../affairs'
import { perWorld, type Call, type World } from '../core'
import { delegates } from '../groups/mine'
import { sendToPerson } from '../sockets'
import { asMessage } from './rows'
import { membershipOf, type FlowContext } from './context'

/** A notice of a new to-do, as the chat host gets it; a tap on it opens the affair. */
export interface Notice {
  fromId: 'system'
  convType: 1
  resultData: { action: 'goPending'; entity: AffairMessage }
}
/** By person, newest last. */
export const notices = perWorld((): Record<string, Notice[]> => ({}))

function sendNotice(world: World, affair: Affair, task: Task): void {
  const notice: Notice = { fromId: 'system', convType: 1, resultData: { action: 'goPending', entity: asMessage(world, { affair, task }) } }
  const delegate = delegates(world)[task.membership]
  for (const membership of [task.membership, ...(delegate ? [delegate] : [])]) {
    const { person } = membershipOf({ world }, membership)
    ;(notices(world)[person] ??= []).push(notice)
    sendToPerson(world, person, notice)
  }
}

/** For the steps that a request handles; notifies the next assignees. */
export const contextOf = ({ world, unit }: Pick<Call, 'world' | 'unit'>): FlowContext => ({
  world,
  unit,
  notifyAssignee: (affair, task) => sendNotice(world, affair, task),
})
