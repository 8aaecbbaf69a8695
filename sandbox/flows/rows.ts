/*
 * Turns affairs and their tasks into the rows of the message, issued and finished lists. A to-do
 * row describes one task and who handed it over, while an issued or finished row describes the
 * affair as a whole. Both kinds take their title from the affair's record and share the same flow
 * keys, which depend on whether a step is given. Rows are computed on each call and nothing is
 * stored.
 */
import type { AffairKeys, AffairMessage, FinishedAffair, IssuedAffair } from '../../src/http/groups/affair'
import type { EnumPair } from '../../src/http/groups/others'
import type { Affair } from '../affairs'
import { reader } from '../forms/records'
import type { World } from '../core'
import { externalResources } from '../people'
import { findFlow } from './catalogue'
import { functionOf, startStep } from './flow'
import { stepName, openTasks, personAt, recordOf, membershipOf, unitOf } from './context'
import type { Todo } from './todos'

/**
 * The index is the level, so a level must lie between 0 and 3: level 3 gives { key: 3, name: '紧急'
 * }.
 */
const levels = ['', '一般', '重要', '紧急']
const levelOf = ({ level }: Affair): EnumPair<number> => ({ key: level, name: levels[level]! })

/**
 * The record is looked up in the affair's own unit, so the title doesn't depend on who asks.
 */
export function titleOf(world: World, affair: Affair): string {
  const { form, titleOf: title } = findFlow(affair.flow)
  return title(reader(form, recordOf({ world, unit: unitOf(world, affair) }, affair)))
}

/**
 * `running` is empty on purpose: `||` then falls through to the names of the open steps, each
 * named once however many tasks it has.
 */
const states = { running: '', done: '已办结', stopped: '已撤销' }
const currentStepNames = (affair: Affair) =>
  states[affair.state] || [...new Set(openTasks(affair).map(({ step }) => stepName(affair, step)))].join('、')

/** `step` is the step of a to-do; it is missing in the starter's list of affairs. */
function keysOf(affair: Affair, step?: string): AffairKeys {
  const flow = findFlow(affair.flow)
  // Revoking is offered in the starter's list and on a to-do at the start step, as after a
  // send-back; otherwise the key is left out of the row.
  const isRevocable = flow.isRevocable && affair.state === 'running' && (!step || step === startStep)
  return {
    bizId: flow.form.biz,
    bpmDefId: flow.id,
    bpmDefName: flow.name,
    instanceId: affair.id,
    processNode: step ? stepName(affair, step) : currentStepNames(affair),
    bpmDoneFunctionId: functionOf(flow, 'Handle'),
    bpmViewFunctionId: functionOf(flow, 'Follow'),
    ...(isRevocable && { bpmStopFunctionId: functionOf(flow, 'Revoke') }),
  }
}

export function asMessage(world: World, { affair, task }: Todo): AffairMessage {
  // The start task has no `from`; its row names the starter as sender and has an empty summary.
  const previousTask = affair.tasks.find(({ id }) => id === task.from)
  const sender = previousTask?.membership ?? affair.starter
  const person = personAt(world, sender)
  return {
    id: task.message,
    businessType: 'AFFAIR_BPM_NAME',
    titile: titleOf(world, affair),
    level: levelOf(affair),
    summary: affair.opinions.find((opinion) => opinion.task === previousTask?.id)?.text ?? '',
    senderName: person.name,
    senderLogoId: person.logo,
    senderIdentityId: sender,
    ...(!membershipOf({ world }, sender).roles.length && { orgName: externalResources }),
    sysId: unitOf(world, affair).uniqueCode,
    url: { pcUrl: '/affair', mobileUrl: '/pages/enterprise/affair/manage' },
    gmtCreate: task.received,
    gmtModified: task.completed ?? task.received,
    data: { ...keysOf(affair, task.step), taskMap: { [task.id]: task.membership } },
  }
}

/**
 * After a send-back there are several start tasks, and the last one counts. Opinions are newest
 * first, so `at(-1)` is the one given at the start.
 */
export function asIssued(world: World, affair: Affair): IssuedAffair {
  const { name, logo } = personAt(world, affair.starter)
  return {
    ...keysOf(affair),
    id: affair.id,
    taskId: affair.tasks.findLast(({ step }) => step === startStep)!.id,
    nodeName: titleOf(world, affair),
    level: levelOf(affair),
    createrOpinion: affair.opinions.at(-1)?.text ?? '',
    senderName: name,
    senderLogoId: logo,
    gmtCreate: affair.created,
    gmtModified: affair.changed,
  }
}

/**
 * Differs from an issued row in two fields: the level is the bare number again, and the sender's
 * name moves to `createName`.
 */
export const asFinished = (world: World, affair: Affair): FinishedAffair => {
  const { senderName, ...row } = asIssued(world, affair)
  return { ...row, level: affair.level, createName: senderName }
}
