import { affairs, type Affair, type Task } from '../affairs'
import { defaultRecord, fieldsOf, recordsOf, store } from '../forms/records'
import { found, refuse, type Call, type Controls, type World } from '../frame'
import { openPayment, pay } from '../payments'
import { people, personNamed } from '../people'
import { findFlow, flows } from './catalogue'
import { stepName } from './item'
import { living } from './mine'
import { notices, sceneOf } from './news'
import { stepOf } from './road'
import { titleOf } from './rows'
import { openTasks, personAt, unitOf, type Scene, type Words } from './scene'
import { handle, start } from './steps'
import { recall, revoke, sendBack, transfer, waysBack } from './turning'

const seatNamed = ({ world, unit }: Scene, name: string) => {
  const { id } = personNamed(world, name)
  return found(people(world).seats.find((seat) => seat.unit === unit.id && seat.person === id))
}

/** By its id, or the newest whose title has this text. */
const findAffair = (world: World, text = ''): Affair =>
  found(
    living(world).findLast((affair) => affair.id === text || titleOf(world, affair).includes(text)),
    `没有这个流程：${text}`,
  )

const summary = (world: World, affair: Affair) => ({
  id: affair.id,
  state: affair.state,
  waiting: openTasks(affair).map((task) => ({ step: stepName(affair, task.step), name: personAt(world, task.seat).name })),
})

type Work = (scene: Scene, affair: Affair, task: Task, words: Words, to: string[]) => void
const submit: Work = (scene, affair, task, words) => {
  if (stepOf(findFlow(affair.flow), task.step)!.pays)
    pay(openPayment(scene.world, { id: affair.record, title: titleOf(scene.world, affair), amount: 1 }))
  handle(scene, affair, task, words)
}
const works: Record<string, Work> = {
  submit,
  back(scene, affair, task, words) {
    const [earlier] = Object.values(waysBack(scene, affair, task)).flat()
    const { step, seats } = earlier ?? refuse('不能退回')
    sendBack(scene, affair, task, words, { [step.id]: seats.map(({ id }) => id) })
  },
  transfer: (scene, affair, task, words, to) => transfer(scene, affair, task, to, words),
}

export const controls = {
  /** Somebody starts a flow, with the values of its newest record: `{ as, flow: '请假申请' }`. */
  startAffair: (world, { as = '', flow: name }) => {
    const flow = found(flows.find((it) => it.name === name))
    const person = personNamed(world, as)
    const seat = found(people(world).seats.find((it) => it.person === person.id))
    const unit = people(world).units.find(({ id }) => id === seat.unit)!
    const scene = { ...sceneOf({ world, unit }), choose: (_: unknown, offered: string[]) => offered.slice(0, 1) }
    const fresh = defaultRecord({ world, unit, seat, person } as Call, flow.form)
    const sample = structuredClone(recordsOf(scene, flow.form).at(-1)!)
    for (const { un, readOnly } of fieldsOf(flow.form.fields)) if (readOnly) sample.values[un] = fresh.values[un]!
    const record = { ...fresh, values: sample.values, rows: sample.rows }
    for (const row of Object.values(record.rows).flat()) row.id = ''
    store(scene, flow.form, record)
    const affair = start(scene, flow, record, seat.id, 1, { opinion: '请审批' })
    affairs(world).push(affair)
    return summary(world, affair)
  },

  /**
   * Colleagues act on an affair, named by its id or a part of its title: `{ affair, does }`. Whose turn it is submits;
   * `as` names somebody, `to` the receiver of a transfer, `opinion` what is said. `does` is "submit", "back", "transfer",
   * "recall", "revoke" or "finish", which plays it to its end.
   */
  affair: (world, { affair: text, does = 'submit', as, to, opinion = '' }) => {
    const affair = findAffair(world, text)
    const unit = unitOf(world, affair)
    const scene: Scene = { ...sceneOf({ world, unit }), choose: (_, offered) => offered.slice(0, 1) }
    const seat = as && seatNamed(scene, as).id
    const isOwn = (task: Task) => !seat || task.seat === seat
    const words = { opinion }
    if (does === 'revoke') revoke(scene, affair)
    else if (does === 'recall') recall(scene, affair, found(affair.tasks.findLast((task) => task.state === 'done' && isOwn(task))))
    else if (does === 'finish')
      for (let [task] = openTasks(affair); task; [task] = openTasks(affair)) submit(scene, affair, task, words, [])
    else {
      const task = found(openTasks(affair).find(isOwn), `${as ?? '同事'}没有这项待办`)
      const receivers = to ? to.split(',').map((name) => seatNamed(scene, name).id) : []
      found(works[does])(scene, affair, task, words, receivers)
    }
    return summary(world, affair)
  },

  /** The notices that the chat host got for somebody: `{ name }`. */
  notices: (world, { name }) => notices(world)[personNamed(world, name).id] ?? [],
} satisfies Controls
