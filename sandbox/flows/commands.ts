/*
 * The form commands that show, start and handle affairs. Showing combines the form item with the
 * chart if wanted. Starting or handling a step first checks locks, then saves the form and moves
 * the affair on within `withRollback`, and last removes the draft and the lock. This order
 * matters: a refusal on the way leaves the user's draft in place.
 */
import type { AffairItem } from '../../src/http/groups/affair'
import type { Affair, Task } from '../affairs'
import { affairs } from './samples'
import type { Commands, FormCall } from '../forms/command'
import { findRecord } from '../forms/commands/record'
import { create, update } from '../forms/commands/save'
import { refuseLocked, unlock } from '../forms/locks'
import { reader, recordsOf } from '../forms/records'
import { idOf, parseSubmitted } from '../forms/submitted'
import { Refusal, refuse, type Call } from '../core'
import { findFlow, flowOf } from './catalogue'
import { diagramOf } from './chart'
import { deleteSubmittedDraft } from './drafts'
import { startStep, type Flow } from './flow'
import { atStep, newItem, runningItem } from './item'
import { affairOf, asAssignee, ownTaskOf, taskOf, todos, opinionInputOf } from './todos'
import { contextOf } from './notices'
import { completeTask, start, type Destinations } from './steps'
import { recall, revoke, sendBack } from './reversals'

/**
 * The filter makes an empty text an empty list instead of a list with one empty id.
 */
const list = (text = '') => text.split(',').filter(Boolean)
/**
 * Undefined means that the user selected no destinations.
 */
const chosenIn = ({ fields }: Call): Destinations | undefined => (fields.destinationJson ? JSON.parse(fields.destinationJson) : undefined)

/** The step's form with the user's input. */
function withForm(call: FormCall, step: string): FormCall {
  // `atStep` supplies the form as this step sees it; the input arrives as `formDataJson` but is
  // handed to `create` and `update` as `formData`.
  const at = atStep(call, step)
  return { ...at, fields: { ...at.fields, formData: call.fields.formDataJson ?? '' } }
}

/** Refuses a record that is locked, already decided, or in a running affair of this flow. */
function refuseBusy(call: FormCall, { id: flowId, form, stateField }: Flow, id: string): void {
  refuseLocked(call, id)
  if (stateField && reader(form, findRecord(call, id)).text(stateField.at) !== stateField.running)
    refuse(`只有${stateField.running}的数据可以发起流程`)
  // Finished affairs don't count, nor do affairs of other flows with the same record.
  const isBusy = affairs(call.world).some(({ state, flow: own, record }) => state === 'running' && own === flowId && record === id)
  if (isBusy) refuse('该数据已在流程中，请勿重复发起')
}

/** Restores the records if `work` fails. */
function withRollback(call: FormCall, work: () => void): void {
  // Covers the records of this form only. `work` must be synchronous: a rejected promise would not
  // be caught.
  const records = recordsOf(call, call.form)
  const before = structuredClone(records)
  try {
    work()
  } catch (refusal) {
    // Replaces the contents in place, since `records` is the stored array itself; assigning a new
    // array would restore nothing.
    records.splice(0, Infinity, ...before)
    throw refusal
  }
}

function startAffair(call: FormCall): void {
  const { world, fields, membership } = call
  const flow = flowOf(call.fn.id)
  const at = withForm(call, startStep)
  // An id means that the user starts the flow with an existing record, which is updated; otherwise
  // one is created.
  const stored = idOf(parseSubmitted(fields.formDataJson))
  if (stored) refuseBusy(call, flow, stored)
  withRollback(call, () => {
    const { formData } = stored ? update(at) : create(at)
    const record = findRecord(call, formData[0]!.id)
    // `start` runs before `push`, so if it refuses, no affair is added and restoring the records
    // is enough.
    affairs(world).push(
      start(contextOf(call), flow, record, membership.id, Number(fields.level) || 1, opinionInputOf(call), chosenIn(call)),
    )
  })
  // Reached only if the start succeeded.
  deleteSubmittedDraft(world, ({ id }) => id === fields.draftId)
  if (stored) unlock(call, stored)
}

function handleStep(call: FormCall, affair: Affair, task: Task): void {
  const at = withForm(call, task.step)
  refuseLocked(call, affair.record)
  withRollback(call, () => {
    // Steps without editable fields, or requests without form data, leave the record as it is.
    if (call.fields.formDataJson && at.grants.editable.length) update(at)
    asAssignee(call, task, () => completeTask(contextOf(call), affair, task, opinionInputOf(call), chosenIn(call)))
  })
  // Only the starter's step can change the level. A missing or zero level keeps the old one: "2"
  // sets 2, while no value gives NaN and changes nothing.
  if (task.step === startStep) affair.level = Number(call.fields.level) || affair.level
}

/** Deletes the draft of a completed task and unlocks its record. */
function releaseTask(call: FormCall, affair: Affair, task: Task): void {
  deleteSubmittedDraft(call.world, ({ ext }) => ext.taskId === task.id)
  unlock(call, affair.record)
}

/** Handles several to-dos of a flow at once; skips those that need input or a selection. */
function handleMany(call: FormCall): Record<string, boolean> {
  const flowTodos = todos(call).filter(({ affair }) => affair.flow === flowOf(call.fn.id).id)
  const isDone = (id: string): boolean => {
    // An id that isn't among the caller's to-dos of this flow yields false, not an error.
    const todo = flowTodos.find(({ task }) => task.message === id)
    if (!todo) return false
    const { affair, task } = todo
    try {
      const flowCall = { ...call, form: findFlow(affair.flow).form }
      // Steps whose function isn't of kind "Read" have to be opened one by one.
      if (atStep(flowCall, task.step).fn.kind !== 'Read') return false
      refuseLocked(call, affair.record)
      asAssignee(call, task, () => completeTask(contextOf(call), affair, task, {}))
      releaseTask(call, affair, task)
      return true
    } catch (failure) {
      // A refusal affects just this to-do and the loop goes on; other errors abort the request.
      if (failure instanceof Refusal) return false
      throw failure
    }
  }
  // "m1,m2" gives, for example, { m1: true, m2: false }.
  return Object.fromEntries(list(call.fields.messageIds).map((id) => [id, isDone(id)]))
}

function showNew(call: FormCall): AffairItem {
  const { formDataId } = call.fields
  if (!formDataId) return newItem(call)
  // Checked already on opening, so that the user doesn't fill in a form that can't be submitted.
  refuseBusy(call, flowOf(call.fn.id), formDataId)
  return newItem(call, findRecord(call, formDataId))
}
const showRunning = (call: FormCall) => {
  const affair = affairOf(call)
  // Followers only look on, so no task is looked up for them.
  return runningItem(call, affair, call.fn.kind === 'Handle' ? taskOf(call, affair) : undefined)
}

export default {
  'GET dataCreateFunctionShowBpmDef': { functionKinds: ['Start'], run: showNew },
  'GET dataCreateFunctionShowFlowBpmDef': {
    functionKinds: ['Start'],
    run: (call) => ({ ...showNew(call), ...diagramOf(flowOf(call.fn.id)) }),
  },
  'GET dataDoneFunctionShowBpmDef': { functionKinds: ['Handle', 'Follow'], run: showRunning },
  'GET dataDoneFunctionShowFlowBpmDef': {
    functionKinds: ['Handle', 'Follow'],
    run: (call) => ({ ...showRunning(call), ...diagramOf(flowOf(call.fn.id), affairOf(call)) }),
  },

  'POST dataCreateFunctionSaveBpmData': { functionKinds: ['Start'], run: startAffair },
  'POST dataDoneFunctionSaveBpmData': {
    functionKinds: ['Handle'],
    run: (call) => {
      const affair = affairOf(call)
      // Found before the step is handled, because completing it closes the task that `releaseTask`
      // still needs.
      const task = taskOf(call, affair)
      handleStep(call, affair, task)
      releaseTask(call, affair, task)
    },
  },
  'POST dataDoneFunctionBackBpmData': {
    functionKinds: ['Handle'],
    run: (call) => {
      const affair = affairOf(call)
      const task = taskOf(call, affair)
      refuseLocked(call, affair.record)
      // `sendBack` gets an empty object if the user chose no destination.
      asAssignee(call, task, () => sendBack(contextOf(call), affair, task, opinionInputOf(call), chosenIn(call) ?? {}))
      releaseTask(call, affair, task)
    },
  },
  'POST DataDoneFunctionRecallBpmData': {
    functionKinds: ['Handle'],
    run: (call) => {
      const affair = affairOf(call)
      recall(contextOf(call), affair, ownTaskOf(call, affair))
    },
  },
  'POST dataDoneFunctionStopBpmData': {
    functionKinds: ['Revoke'],
    run: (call) => {
      const affair = affairOf(call)
      // Compares memberships, not persons: the starter must act under the same membership as at
      // the start.
      if (affair.starter !== call.membership.id) refuse('只有发起人可以撤销流程')
      revoke(contextOf(call), affair)
    },
  },
  'POST batchDataDoneFunctionSaveBpmData': { functionKinds: ['Handle'], run: (call) => ({ messageIdsResult: handleMany(call) }) },
} satisfies Commands
