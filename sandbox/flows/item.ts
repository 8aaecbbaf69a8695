/*
 * Builds the data of an affair's page, both for starting one and for one that runs. `newItem` and
 * `runningItem` first pass the call through `atStep`, which swaps in the function and field rights
 * of the step, and then lay their own form data and next steps over the common part from `item`.
 * Routing targets become selectable nodes in `asNodeGroup`, while the steps for sending back take
 * the plainer `asReturnGroup`. Without a task, the page gets viewing rights and neither next nor
 * return nodes.
 */
import type { AffairFile, AffairItem, NodeGroup, TargetNode } from '../../src/http/groups/affair'
import type { Affair, Attachment, Task } from '../affairs'
import { asStoredFile, findFile } from '../files'
import type { FormCall } from '../forms/command'
import { storeDocument, asNew, toData } from '../forms/commands/record'
import { toDefinition } from '../forms/definition'
import type { FormFunction } from '../forms/form'
import { defaultRecord, reader, rowVersions } from '../forms/records'
import type { FormRecord } from '../forms/fields'
import { grantsOf, handlerOf, showFunction, toFunction } from '../forms/rights'
import { ensureFound, type Call, type World } from '../core'
import { asIdentity } from '../groups/org'
import type { Membership } from '../records'
import { findFlow, flowOf } from './catalogue'
import { formAt, startStep, type Step } from './flow'
import { stepOf, targetsAfter, type Target } from './routing'
import { asOpinion } from './opinions'
import { personAt, recordOf } from './context'
import { handlersOf, isOptional, targetsOf } from './steps'
import { returnTargets, type ReturnTarget } from './reversals'

/**
 * Sent as `currentNodeType`; a running page without a task gets the number of `work`.
 */
const kinds = { work: 1, approve: 2, read: 3, start: 4 } as const
const modes = { one: 1, several: 2, all: 3, first: 4 } as const

/** The call with the function and field rights of a step; without a step, those for viewing the record. */
export function atStep(call: FormCall, step?: string): FormCall {
  const { form } = call
  const starting = () => Object.values(form.functions).find(({ kind }) => kind === 'Create')
  // The start step uses the form's `Create` function, not the one registered under `formAt`; a
  // step with the id `check` uses `check-form`.
  const fn = ensureFound(!step ? showFunction(form) : step === startStep ? starting() : form.functions[formAt(step)])
  // Grants depend on the function, so they are worked out again along with it; the original call
  // stays unchanged.
  return { ...call, fn, grants: grantsOf(form, fn, call.membership) }
}

/**
 * Step functions are of kind `Fill` or `Read` and borrow the handlers for updating and showing;
 * other kinds go to `handlerOf` as they are.
 */
const pages: Partial<Record<FormFunction['kind'], string>> = { Fill: 'Update', Read: 'Show' }
function functionAt({ form, fn, membership }: FormCall) {
  const { config, ...rest } = toFunction(form, fn, membership)
  return { ...rest, handlerName: handlerOf(pages[fn.kind] ?? fn.kind), config: JSON.parse(config!) as object }
}

function asPerson(world: World, membership: Membership, isChosen: boolean) {
  const { id, name, departments, posts } = asIdentity(world, membership)
  // Takes the first department and the first post, so a membership needs at least one of each;
  // otherwise reading `name` throws.
  const [masterDep, masterPost] = [departments, posts].map((list) => Object.values(list)[0]!.name) as [string, string]
  return { id, name, masterDep, masterPost, checked: isChosen }
}

const asNode = (world: World, step: Step, memberships: Membership[]): TargetNode => ({
  nodeId: step.id,
  nodeName: step.name,
  branchName: '',
  executionMode: modes[step.mode],
  checked: false,
  trackIdList: [],
  orgIdentityList: memberships.map((membership) => asPerson(world, membership, false)),
})
/**
 * Stands in for a target without a step. The object is shared between calls, so `asNodeGroup`
 * copies it by spreading and never writes to it.
 */
const theEnd: TargetNode = {
  nodeId: 'end',
  nodeName: '结束',
  branchName: '',
  executionMode: 1,
  checked: true,
  trackIdList: [],
  orgIdentityList: [],
}

/** The possible next steps of an affair, with the possible assignees. */
export const asNodeGroup = (call: Call, affair: Pick<Affair, 'starter'>, targets: Target[]): NodeGroup => ({
  targetNodeVoList: targets.map((target) => {
    // Branches that lead to the same target are merged into one node: titles A and B give `A/B`,
    // and both ids go into `trackIdList`.
    const { step, branches } = target
    const node = step ? asNode(call.world, step, handlersOf(call, affair, step)) : theEnd
    // A sole candidate is preselected; with two or more nobody is, and the choice is left to the
    // user.
    const [person, ...others] = node.orgIdentityList
    return {
      ...node,
      branchName: branches.map(({ title }) => title).join('/'),
      checked: !isOptional(target),
      trackIdList: branches.map(({ id }) => id),
      orgIdentityList: person && !others.length ? [{ ...person, checked: true }] : node.orgIdentityList,
    }
  }),
})
const asReturnGroup = (world: World, steps: ReturnTarget[] = []): NodeGroup => ({
  targetNodeVoList: steps.map(({ step, memberships }) => asNode(world, step, memberships)),
})

export function asFile(world: World, { file: id, membership, at }: Attachment): AffairFile {
  const { name, logo } = personAt(world, membership)
  const file = ensureFound(findFile(world, id), '附件不存在')
  // `name` and `logo` follow the spread, so they are those of the person who attached the file and
  // replace any of the same name from `asStoredFile`.
  return { ...asStoredFile(file), size: file.bytes.length, createTime: at, name, logo }
}

const item = (call: FormCall, record: FormRecord): Omit<AffairItem, 'formData' | 'nextNodeInfo'> => {
  const { form, fn } = call
  const flow = flowOf(fn.id)
  const { formElements, ...definition } = toDefinition(form)
  // The payment fields that aren't due at this step, as unique names. They are left out of the
  // definition only; the form data still carries them. A function without `hides` hides nothing.
  const hidden = fn.hides?.map(form.key)
  return {
    bpmDefId: flow.id,
    bpmDefName: flow.name,
    formDefinition: { ...definition, formElements: formElements.filter(({ uniqueName }) => !hidden?.includes(uniqueName)) },
    defaultFormData: { ...asNew(toData(call, defaultRecord(call, form))), ...(record.id && { subFormRowNoVersion: rowVersions(record) }) },
    formInfoVo: { authorityId: fn.id, formId: form.id, function: functionAt(call) },
    bpmFormResourceId: `${form.id}-resource`,
    bpmCurrentNodeVo: {},
    bpmTaskOpinionVoList: [],
    bpmFileList: [],
    pdfStream: flow.isDocument ? storeDocument(call, record) : '',
  }
}

/** The page that starts an affair, on a new or an existing record. */
export function newItem(originalCall: FormCall, record?: FormRecord): AffairItem {
  const call = atStep(originalCall, startStep)
  const { form, membership } = call
  // Looks the flow up by the original function, because `call` now carries the `Create` function.
  const flow = flowOf(originalCall.fn.id)
  const shown = record ?? defaultRecord(call, form)
  // No task exists before the start, so no step counts as open.
  const targets = targetsAfter(flow, startStep, { read: reader(form, shown), isOpen: () => false })
  // `pdfStream` is blanked after the spread, so even a document flow shows no document here. A new
  // record sends only its `formId`, as its initial values are already in `defaultFormData`.
  return {
    ...item(call, shown),
    pdfStream: '',
    formData: record ? { ...toData(call, record), formId: form.id, identityId: membership.id } : { formId: form.id },
    nextNodeInfo: { ...asNodeGroup(call, { starter: membership.id }, targets), currentNodeType: kinds.start },
  }
}

/** The page of a started affair; read-only without a task. */
export function runningItem(originalCall: FormCall, affair: Affair, task?: Task): AffairItem {
  const { world } = originalCall
  const record = recordOf(originalCall, affair)
  const call = atStep(originalCall, task?.step)
  // The spread comes first because `item` sets empty opinions, files and return nodes, which the
  // entries below replace.
  return {
    ...item(call, record),
    formData: { formId: call.form.id, identityId: affair.starter, data: JSON.stringify(toData(call, record)) },
    nextNodeInfo: {
      ...(task ? asNodeGroup(call, affair, targetsOf(call, affair, task)) : { targetNodeVoList: [] }),
      currentNodeType: task ? kinds[stepOf(findFlow(affair.flow), task.step)!.kind] : kinds.work,
    },
    bpmCurrentNodeVo: Object.fromEntries(
      Object.entries(task ? returnTargets(call, affair, task) : {}).map(([name, steps]) => [name, asReturnGroup(world, steps)]),
    ),
    bpmTaskOpinionVoList: affair.opinions.map((opinion) => asOpinion(world, affair, opinion)),
    bpmFileList: affair.files.map((file) => asFile(world, file)),
  }
}
