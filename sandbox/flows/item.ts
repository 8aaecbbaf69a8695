import type { AffairFile, AffairItem, BackGroups, NodeGroup, TaskOpinion } from '../../src/http/groups/affair'
import type { Affair, Attachment, Opinion, Task } from '../affairs'
import { asStoredFile, findFile } from '../files'
import type { FormCall } from '../forms/command'
import { asDocument, asNew, toData } from '../forms/commands/record'
import { toDefinition } from '../forms/definition'
import type { Fn } from '../forms/form'
import { defaultRecord, type FormRecord } from '../forms/records'
import { grantsOf, handlerOf, toFunction } from '../forms/rights'
import { found, type Call, type World } from '../frame'
import { asIdentity } from '../groups/org'
import type { Seat } from '../people'
import { findFlow, flowOf } from './catalogue'
import { formAt, startStep } from './flow'
import { firstStep, stepOf, targetsAfter, type Target } from './road'
import { handlersOf, personAt, recordOf, targetsOf } from './steps'
import { reader } from '../forms/records'

const kinds = { work: 1, approve: 2, read: 3, start: 4 } as const
const modes = { one: 1, several: 2, all: 3, first: 4 } as const

/** The call as the form of a step sees it: with the fields that are shown and filled in there. */
export function atStep(call: FormCall, step: string): FormCall {
  const { form } = call
  const fn = found(step === startStep ? Object.values(form.functions).find(({ kind }) => kind === 'Create') : form.functions[formAt(step)])
  return { ...call, fn, grants: grantsOf(form, fn, call.seat) }
}

const pages: Partial<Record<Fn['kind'], string>> = { Fill: 'Update', Read: 'Show' }
function functionAt({ form, fn, seat }: FormCall) {
  const { config, ...rest } = toFunction(form, fn, seat)
  return { ...rest, handlerName: handlerOf(pages[fn.kind] ?? fn.kind), config: JSON.parse(config!) as object }
}

function asPerson(world: World, seat: Seat, isChosen: boolean) {
  const { id, name, departments, posts } = asIdentity(world, seat)
  const [masterDep, masterPost] = [departments, posts].map((list) => Object.values(list)[0]!.name) as [string, string]
  return { id, name, masterDep, masterPost, checked: isChosen }
}

/** The steps that an affair can be handed to, with the people for each. */
export function asGroup(call: Call, affair: Pick<Affair, 'starter'>, targets: Target[]): NodeGroup {
  return {
    targetNodeVoList: targets.map(({ step, branches }) => {
      const seats = step ? handlersOf(call, affair, step) : []
      return {
        nodeId: step?.id ?? 'end',
        nodeName: step?.name ?? '结束',
        branchName: branches.map(({ title }) => title).join('/'),
        executionMode: modes[step?.mode ?? 'one'],
        checked: !branches.some(({ byHand }) => byHand),
        trackIdList: branches.map(({ id }) => id),
        orgIdentityList: seats.map((seat) => asPerson(call.world, seat, seats.length === 1)),
      }
    }),
  }
}

const opinionNames = ['', '发起', '提交', '退回', '批准', '拒绝', '已阅', '转交', '取回']
export const stepName = ({ flow }: Affair, step: string): string => stepOf(findFlow(flow), step)!.name
export function asOpinion(world: World, affair: Affair, opinion: Opinion): TaskOpinion {
  const author = personAt(world, opinion.seat)
  return {
    opinionId: opinion.id,
    taskId: opinion.task,
    identityId: opinion.seat,
    name: author.name,
    logo: author.logo,
    nodeName: stepName(affair, opinion.step),
    type: { key: opinion.type, name: opinionNames[opinion.type]! },
    opinion: opinion.text,
    gmtCreate: opinion.at,
    bpmTaskReplyVos: opinion.replies.map((reply) => ({
      id: reply.id,
      bpmOpinionId: opinion.id,
      parentId: reply.parent,
      senderId: reply.sender,
      senderName: personAt(world, reply.sender).name,
      senderLogo: personAt(world, reply.sender).logo,
      receiverName: personAt(world, reply.receiver).name,
      message: reply.message,
      gmtCreate: reply.at,
    })),
  }
}

export function asFile(world: World, { file: id, seat, at }: Attachment): AffairFile {
  const { name, logo } = personAt(world, seat)
  const file = found(findFile(world, id), '附件不存在')
  return { ...asStoredFile(file), size: file.bytes.length, createTime: at, name, logo }
}

const item = (call: FormCall, record: FormRecord): Omit<AffairItem, 'formData' | 'nextNodeInfo'> => {
  const { form, fn } = call
  const flow = flowOf(fn.id)
  return {
    bpmDefId: flow.id,
    bpmDefName: flow.name,
    formDefinition: toDefinition(form),
    defaultFormData: asNew(toData(call, defaultRecord(call, form))),
    formInfoVo: { authorityId: fn.id, formId: form.id, function: functionAt(call) },
    bpmFormResourceId: `${form.id}-resource`,
    bpmCurrentNodeVo: {},
    bpmTaskOpinionVoList: [],
    bpmFileList: [],
    pdfStream: flow.isDocument ? asDocument(call, record) : '',
  }
}

/** An affair that is not started yet, perhaps on a record that exists. */
export function newItem(asked: FormCall, record?: FormRecord): AffairItem {
  const call = atStep(asked, startStep)
  const { form, seat } = call
  const flow = flowOf(asked.fn.id)
  const shown = record ?? defaultRecord(call, form)
  const targets = targetsAfter(flow, startStep, { read: reader(form, shown), isOpen: () => false })
  return {
    ...item(call, shown),
    pdfStream: '',
    formData: record ? { ...toData(call, record), formId: form.id, identityId: seat.id } : { formId: form.id },
    nextNodeInfo: { ...asGroup(call, { starter: seat.id }, targets), currentNodeType: kinds.start },
  }
}

/** An affair on its way; without a task it is only looked at. */
export function runningItem(asked: FormCall, affair: Affair, task?: Task): AffairItem {
  const { world } = asked
  const record = recordOf(asked, affair)
  const step = task ? stepOf(findFlow(affair.flow), task.step)! : firstStep
  const call = atStep(asked, step.id)
  const shown = item(call, record)
  if (!task) shown.formInfoVo.function!.handlerName = handlerOf('Show')
  return {
    ...shown,
    formData: { formId: call.form.id, identityId: affair.starter, data: JSON.stringify(toData(call, record)) },
    nextNodeInfo: {
      ...(task ? asGroup(call, affair, targetsOf(call, affair, task)) : { targetNodeVoList: [] }),
      currentNodeType: task ? kinds[step.kind] : kinds.work,
    },
    bpmCurrentNodeVo: {} satisfies BackGroups,
    bpmTaskOpinionVoList: affair.opinions.map((opinion) => asOpinion(world, affair, opinion)),
    bpmFileList: affair.files.map((file) => asFile(world, file)),
  }
}
