/*
 * Lets a sandbox user play the colleagues in a flow: start an affair, act on its tasks and read
 * the notices sent to a person. The controls look up people, flows and affairs by readable names,
 * build a context that picks assignees by itself, and then call the same step and reversal
 * functions as the form commands. Both affair controls return a summary with the open tasks, which
 * tells who can act next.
 */
import type { Affair, Task } from '../affairs'
import { affairs } from './samples'
import { defaultRecord, fieldsOf, recordsOf, store } from '../forms/records'
import { ensureFound, refuse, type Call, type Controls, type World } from '../core'
import { createPayment, pay } from '../payments'
import { people, personNamed } from '../people'
import { findFlow, flows } from './catalogue'
import { stepName, openTasks, personAt, unitOf, type FlowContext, type OpinionInput } from './context'
import { affairsWithRecord } from './todos'
import { notices, contextOf } from './notices'
import { stepOf } from './routing'
import { titleOf } from './rows'
import { completeTask, start } from './steps'
import { recall, revoke, sendBack, transfer, returnTargets } from './reversals'

/**
 * Looks in the affair's enterprise, since a person may have memberships in several.
 */
const membershipNamed = ({ world, unit }: FlowContext, name: string) => {
  const { id } = personNamed(world, name)
  return ensureFound(people(world).memberships.find((membership) => membership.unit === unit.id && membership.person === id))
}

/** Finds an affair by its id, or the newest whose title contains the text. */
const findAffair = (world: World, text = ''): Affair =>
  ensureFound(
    affairsWithRecord(world).findLast((affair) => affair.id === text || titleOf(world, affair).includes(text)),
    `没有这个流程：${text}`,
  )

const summary = (world: World, affair: Affair) => ({
  id: affair.id,
  state: affair.state,
  waiting: openTasks(affair).map((task) => ({ step: stepName(affair, task.step), name: personAt(world, task.membership).name })),
})

/**
 * `to` holds membership ids and matters only to a transfer.
 */
type AffairAction = (context: FlowContext, affair: Affair, task: Task, input: OpinionInput, to: string[]) => void
const submit: AffairAction = (context, affair, task, input) => {
  // A step with payment fields first gets a payment of amount 1 for the affair's record, which is
  // paid at once.
  if (stepOf(findFlow(affair.flow), task.step)!.paymentFields)
    pay(createPayment(context.world, { id: affair.record, title: titleOf(context.world, affair), amount: 1 }))
  completeTask(context, affair, task, input)
}
const affairActions: Record<string, AffairAction> = {
  submit,
  back(context, affair, task, input) {
    // Takes the first target of the first group that has one. Without targets the action is
    // refused.
    const [returnTarget] = Object.values(returnTargets(context, affair, task)).flat()
    const { step, memberships } = returnTarget ?? refuse('不能退回')
    // The destinations map the step's id to the ids of the people who get it back.
    sendBack(context, affair, task, input, { [step.id]: memberships.map(({ id }) => id) })
  },
  transfer: (context, affair, task, input, to) => transfer(context, affair, task, to, input),
}

export const controls = {
  /** Starts a flow as `as`, with the values of its newest record: `{ as, flow: '请假申请' }`. */
  startAffair: (world, { as = '', flow: name }) => {
    const flow = ensureFound(flows.find((it) => it.name === name))
    const person = personNamed(world, as)
    // The person's first membership decides in which enterprise the affair starts.
    const membership = ensureFound(people(world).memberships.find((it) => it.person === person.id))
    const unit = people(world).units.find(({ id }) => id === membership.unit)!
    // Nobody is there to select assignees, so the first one offered is taken.
    const context = { ...contextOf({ world, unit }), choose: (_: unknown, offered: string[]) => offered.slice(0, 1) }
    const defaults = defaultRecord({ world, unit, membership, person } as Call, flow.form)
    // A copy, because the changes below would otherwise alter the existing record. The form needs
    // at least one record.
    const sample = structuredClone(recordsOf(context, flow.form).at(-1)!)
    // Read-only fields, such as the applicant, must describe the starter and not the person in the
    // copied record.
    for (const { un, readOnly } of fieldsOf(flow.form.fields)) if (readOnly) sample.values[un] = defaults.values[un]!
    // The id and other properties come from the defaults, so this is a new record and not a second
    // version of the sample.
    const record = { ...defaults, values: sample.values, rows: sample.rows }
    // The copied rows must not keep the ids of the sample's rows.
    for (const row of Object.values(record.rows).flat()) row.id = ''
    store(context, flow.form, record)
    const affair = start(context, flow, record, membership.id, 1, { opinion: '请审批' })
    // `start` returns the affair without listing it, so it is added here.
    affairs(world).push(affair)
    return summary(world, affair)
  },

  /**
   * Acts on an affair as a colleague: `{ affair, does }`, with its id or a part of its title. `does`: "submit" (default), "back",
   * "transfer", "recall", "revoke", or "finish", which submits all steps. `as`: the assignee; `to`: the receiver of a transfer; `opinion`:
   * the comment.
   */
  affair: (world, { affair: text, does = 'submit', as, to, opinion = '' }) => {
    const affair = findAffair(world, text)
    const unit = unitOf(world, affair)
    const context: FlowContext = { ...contextOf({ world, unit }), choose: (_, offered) => offered.slice(0, 1) }
    // Undefined without `as`; `isOwn` then accepts anyone's task.
    const membership = as && membershipNamed(context, as).id
    const isOwn = (task: Task) => !membership || task.membership === membership
    const input = { opinion }
    if (does === 'revoke') revoke(context, affair)
    else if (does === 'recall') recall(context, affair, ensureFound(affair.tasks.findLast((task) => task.state === 'done' && isOwn(task))))
    else if (does === 'finish')
      for (let [task] = openTasks(affair); task; [task] = openTasks(affair)) submit(context, affair, task, input, [])
    else {
      const task = ensureFound(openTasks(affair).find(isOwn), `${as ?? '同事'}没有这项待办`)
      // Several receivers are separated by commas.
      const receivers = to ? to.split(',').map((name) => membershipNamed(context, name).id) : []
      ensureFound(affairActions[does])(context, affair, task, input, receivers)
    }
    return summary(world, affair)
  },

  /** The notices sent to a person: `{ name }`. */
  notices: (world, { name }) => notices(world)[personNamed(world, name).id] ?? [],
} satisfies Controls
