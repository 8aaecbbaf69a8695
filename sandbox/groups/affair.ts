/*
 * Serves the lists of affairs a member has to handle, has handled or has started, together with
 * drafts, next steps, transfers, attachments and opinions. The list routes share one pattern: take
 * the member's affairs, apply `createFilter`, then let `page` cut out and convert the requested
 * part. Routes about the next step first turn the unsaved form input into a reader, because the
 * route through a flow can depend on it. The rules of the flows themselves are in the imported
 * functions.
 */
import type { AffairCounts, AffairForms } from '../../src/http/groups/affair'
import type { Affair } from '../affairs'
import { flows, findFlow } from '../flows/catalogue'
import { appsIn } from '../apps'
import { findFile } from '../files'
import { handlingsAt } from '../flows/chart'
import { asDraft, draftOf, draftsOf, editDraft, removeDrafts, saveDraft } from '../flows/drafts'
import { startStep, stepsIn } from '../flows/flow'
import { asNodeGroup } from '../flows/item'
import { affairOf, asAssignee, handled, issued, taskOf, todos, opinionInputOf } from '../flows/todos'
import { contextOf } from '../flows/notices'
import { opinionOf, removeReply, reply } from '../flows/opinions'
import { targetsAfter } from '../flows/routing'
import { asFinished, asIssued, asMessage, titleOf } from '../flows/rows'
import { targetsOf } from '../flows/steps'
import { transfer } from '../flows/reversals'
import { reader } from '../forms/records'
import { recordOnScreen, parseSubmitted } from '../forms/submitted'
import { grantsOf } from '../forms/rights'
import type { FormCall } from '../forms/command'
import { ensureFound, onePage, refuse, type HandlersFor, type Call } from '../core'
import { people } from '../people'
import { timestamp } from '../sample'
import { asIdentity } from './org'

export { controls } from '../flows/colleagues'

/**
 * Empty parts are dropped, so '' gives an empty list and not one empty id; `a,,b` gives two
 * entries.
 */
const splitList = (text = '') => text.split(',').filter(Boolean)

/** Whether an affair matches the search and the filters of a list. */
function createFilter({ world, fields: { title = '', formIds, level, bizId } }: Call): (affair: Affair) => boolean {
  // Missing or empty filters let everything through; the ones that are set must all match.
  return (affair) => {
    const { form } = findFlow(affair.flow)
    return (
      (!title || titleOf(world, affair).includes(title)) &&
      (!formIds || splitList(formIds).includes(form.id)) &&
      (!level || splitList(level).includes(String(affair.level))) &&
      (!bizId || form.biz === bizId)
    )
  }
}

/** A page of a list, with the total in the second count. Only the rows on the page are converted. */
const page = <T, Row>({ fields }: Call, list: T[], toRow: (item: T) => Row) => ({
  aaData: onePage(list, fields).map(toRow),
  iTotalRecords: 0,
  iTotalDisplayRecords: list.length,
})

function messages(call: Call) {
  const matches = createFilter(call)
  // State 2 selects the handled tasks, and any other value, or none, the open ones.
  const matchingTodos = (call.fields.state === '2' ? handled(call) : todos(call)).filter(({ affair }) => matches(affair))
  return page(call, matchingTodos, (todo) => asMessage(call.world, todo))
}

function count(call: Call, bizId = ''): AffairCounts {
  // The fields are replaced, so a title or level in the request doesn't change the numbers. Drafts
  // aren't affairs, so they are filtered by their own `biz` below.
  const matches = createFilter({ ...call, fields: { bizId } })
  return {
    todo: todos(call).filter(({ affair }) => matches(affair)).length,
    done: handled(call).filter(({ affair }) => matches(affair)).length,
    issued: issued(call).filter(matches).length,
    drafts: draftsOf(call).filter(({ biz }) => !bizId || biz === bizId).length,
  }
}

/** The forms of the affairs in a list, by app. */
function formsOf(call: Call): AffairForms[] {
  // Any type other than these two, including none, falls through to the affairs the user started.
  const listTodos = { TODO: todos, DONE: handled }[call.fields.type ?? '']
  const listedAffairs = listTodos ? listTodos(call).map(({ affair }) => affair) : issued(call)
  // Filtering the catalogue, and not collecting flows from the affairs, lists each flow once and
  // in the order of the catalogue.
  const listedFlows = flows.filter(({ id }) => listedAffairs.some(({ flow }) => flow === id))
  return appsIn(call.world).flatMap(({ id, name }) => {
    const list = listedFlows.filter(({ form }) => form.biz === id).map((flow) => ({ id: flow.form.id, name: flow.name }))
    // Apps without a matching form are left out.
    return list.length ? [{ id, name, list }] : []
  })
}

/** The user's input in a form, applied to the stored values. */
function readInput(call: Call, flowId: string | undefined) {
  const { form } = findFlow(flowId)
  // Without form data the result is undefined, and the caller decides: starting an affair refuses
  // this, while a later step passes it on.
  if (!call.fields.formDataJson) return undefined
  // The rights of the form's create function decide which input counts, also when the affair is
  // already running. Changes to other fields are ignored, not refused.
  const fn = ensureFound(Object.values(form.functions).find(({ kind }) => kind === 'Create'))
  const { unit, membership } = call
  const formCall: FormCall = { ...call, unit, membership, form, fn, grants: grantsOf(form, fn, membership) }
  return reader(form, recordOnScreen(formCall, parseSubmitted(call.fields.formDataJson)))
}

export default {
  'GET /aggregation/message/num': (call) => count(call),
  'GET /aggregation/message/{0}/num': (call) => count(call, call.path[0]),

  'GET /affair/affairs/org': (call) => {
    // They are required, but may be empty.
    for (const name of ['title', 'formIds', 'level']) if (call.fields[name] === undefined) refuse(`缺少参数 ${name}`)
    return messages(call)
  },
  // The chat shows the newest at the end.
  'GET /affair/affairs': (call) => {
    // The total moves from the second count to the first, as this route uses them the other way
    // round.
    const { aaData, iTotalDisplayRecords: iTotalRecords } = messages(call)
    return { aaData: aaData.reverse(), iTotalRecords, iTotalDisplayRecords: 0 }
  },
  'GET /affair/affairs/{0}/state_info': (call) => {
    // Both lists are searched, so a message can still be opened after its task was handled.
    const todo = [...todos(call), ...handled(call)].find(({ task }) => task.message === call.path[0])
    return asMessage(call.world, ensureFound(todo, '该事项已处理'))
  },
  'GET /bpm/run_ext/bpmRun/instances/issued_list': (call) =>
    page(call, issued(call).filter(createFilter(call)), (affair) => asIssued(call.world, affair)),
  'GET /bpm/run_ext/bpmRun/instances/finished_list': (call) => {
    // The set removes duplicates: someone may have handled several tasks of one affair, or have
    // started it as well.
    const ownAffairs = new Set([...handled(call).map(({ affair }) => affair), ...issued(call)])
    const finished = [...ownAffairs].filter(({ state }) => state === 'done').filter(createFilter(call))
    // `changed` is compared as text, with the latest first. The sort works in place, but on the
    // new array made by `filter`.
    const newest = finished.sort((a, b) => b.changed.localeCompare(a.changed))
    return page(call, newest, (affair) => asFinished(call.world, affair))
  },
  'GET /bpm/run_ext/bpmRun/instances/finished_form_info': () => flows.map(({ form, name }) => ({ id: form.id, name })),
  'GET /bpm/run_ext/bpmRun/instances/app_form_info': formsOf,

  'GET /bpm/run_drafts/bpmDraftss': (call) => {
    const { title = '', bizId } = call.fields
    const matchingDrafts = draftsOf(call).filter((draft) => draft.bpmDefName.includes(title) && (!bizId || draft.biz === bizId))
    return page(call, matchingDrafts, (draft) => asDraft(call.world, draft))
  },
  'GET /bpm/run_drafts/bpmDraftss/{0}': (call) => {
    const draft = draftOf(call, call.path[0])
    // The form data is added for a single draft; the list above leaves it out.
    return { ...asDraft(call.world, draft), data: draft.data }
  },
  'POST /bpm/run_drafts/bpmDraftss': saveDraft,
  'POST /bpm/run_drafts/bpmDraftss/{0}/info': (call) => editDraft(call, call.path[0]),
  'POST /bpm/run_drafts/bpmDraftss/{0}': (call) => removeDrafts(call, call.path),
  'POST /bpm/run_drafts/bpmDraftss/batch/del': (call) => removeDrafts(call, splitList(call.fields.ids)),

  // A new affair has no instance id yet.
  'POST /bpm/run_ext/bpmRun/def_{0}/null/start/nextNodeInfo': (call) => {
    const flow = findFlow(call.path[0])
    const read = readInput(call, flow.id) ?? refuse('表单数据无法读取')
    // No affair exists yet, so an object with just the starter takes its place, and no step counts
    // as open.
    return asNodeGroup(call, { starter: call.membership.id }, targetsAfter(flow, startStep, { read, isOpen: () => false }))
  },
  'POST /bpm/run_ext/bpmRun/def_{0}/{1}/{2}/nextNodeInfo': (call) => {
    const affair = affairOf(call, call.path[1])
    // The input is optional here; `targetsOf` then gets undefined in place of a reader.
    return asNodeGroup(call, affair, targetsOf(call, affair, taskOf(call, affair, call.path[2]), readInput(call, affair.flow)))
  },
  'POST /bpm/run_ext/bpmRun/def_{0}/{1}/{2}/transformation': (call) => {
    const affair = affairOf(call, call.path[1])
    const task = taskOf(call, affair, call.path[2])
    // The transfer is passed as a callback, so `asAssignee` controls whether and when it runs.
    asAssignee(call, task, () => transfer(contextOf(call), affair, task, splitList(call.fields.mainIdentityId), opinionInputOf(call)))
  },
  'POST /bpm/run_ext/bpmRun/instance/saveFile': (call) => {
    const affair = affairOf(call)
    const files = splitList(call.fields.fileIds)
    // All ids are checked before the first is added, so one unknown file means that none is
    // attached. An empty list is refused too.
    if (!files.length || files.some((id) => !findFile(call.world, id))) refuse('附件不存在')
    affair.files.push(...files.map((file) => ({ file, membership: call.membership.id, at: timestamp() })))
  },

  'GET /bpm/run_ext/bpmRun/taskOpinion/{0}': (call) => opinionOf(call, call.path[0]!),
  'POST /bpm/run_ext/bpmRun/taksReply/createBpmTaskReply': reply,
  'POST /bpm/run_ext/bpmRun/taksReply/deleteMessage': removeReply,

  'GET /bpm/define_ext/bpmDefinitions/relativeRoles': () => {
    // Several steps can share a role, so the set reduces them to one entry each. The role's name
    // doubles as its id.
    const roles = new Set(flows.flatMap(({ sequence }) => stepsIn(sequence).map(({ assigneeRule }) => assigneeRule.role)))
    return [...roles].map((role) => ({ id: role, name: role }))
  },
  'GET /bpm/run_ext/bpmRun/def_{0}/{1}/{2}': (call) =>
    page(call, handlingsAt(call.world, affairOf(call, call.path[1]), call.path[2]!), (handling) => handling),
  'GET /bpm/run_ext/bpmRun/def_{0}/{1}/players': (call) => {
    const affair = affairOf(call, call.path[1])
    // The starter may also hold tasks, and a member may hold several. Filtering the memberships by
    // this list returns each person's membership once, in the order of the memberships and not of
    // the tasks.
    const players = [affair.starter, ...affair.tasks.map(({ membership }) => membership)]
    return people(call.world)
      .memberships.filter((membership) => players.includes(membership.id))
      .map((membership) => asIdentity(call.world, membership))
  },
} satisfies HandlersFor<'affair'>
