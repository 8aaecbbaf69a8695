import type { AffairCounts } from '../../src/http/groups/affair'
import { affairs, flows, type Affair } from '../affairs'
import { findFlow } from '../flows/catalogue'
import { asGroup } from '../flows/item'
import { affairOf, handled, issued, taskOf, todos, type Turn } from '../flows/mine'
import { asFinished, asIssued, asMessage, titleOf } from '../flows/rows'
import { targetsOf } from '../flows/steps'
import { found, paged, type AnswersTo, type Call } from '../frame'
import { people } from '../people'
import { asIdentity } from './org'

/** What the search and the filters of a list leave. */
function isWanted({ world, fields: { title = '', formIds, level, bizId } }: Call): (affair: Affair) => boolean {
  return (affair) => {
    const { form } = findFlow(affair.flow)
    return (
      (!title || titleOf(world, affair).includes(title)) &&
      (!formIds || formIds.split(',').includes(form.id)) &&
      (!level || level.split(',').includes(String(affair.level))) &&
      (!bizId || form.biz === bizId)
    )
  }
}

function messages(call: Call) {
  const wanted = isWanted(call)
  const turns: Turn[] = (call.fields.state === '2' ? handled(call) : todos(call)).filter(({ affair }) => wanted(affair))
  const { aaData, ...totals } = paged(turns, call.fields)
  return { ...totals, aaData: aaData.map((turn) => asMessage(call.world, turn)) }
}

function count(call: Call, bizId = ''): AffairCounts {
  const wanted = isWanted({ ...call, fields: { bizId } })
  return {
    todo: todos(call).filter(({ affair }) => wanted(affair)).length,
    done: handled(call).filter(({ affair }) => wanted(affair)).length,
    issued: issued(call).filter(wanted).length,
    drafts: 0,
  }
}

export default {
  'GET /aggregation/message/num': (call) => count(call),
  'GET /aggregation/message/{0}/num': (call) => count(call, call.path[0]),
  'GET /affair/affairs/org': messages,
  'GET /affair/affairs': messages,
  'GET /affair/affairs/{0}/state_info': (call) =>
    asMessage(
      call.world,
      found(
        todos(call).find(({ task }) => task.message === call.path[0]),
        '该事项已处理',
      ),
    ),
  'GET /bpm/run_ext/bpmRun/instances/issued_list': (call) => {
    const { aaData, ...totals } = paged(issued(call).filter(isWanted(call)), call.fields)
    return { ...totals, aaData: aaData.map((affair) => asIssued(call.world, affair)) }
  },
  'GET /bpm/run_drafts/bpmDraftss': (call) => paged([], call.fields),
  'GET /bpm/run_ext/bpmRun/instances/finished_list': (call) => {
    const mine = [...new Set([...handled(call).map(({ affair }) => affair), ...issued(call)])]
    const finished = mine.filter(({ state }) => state === 'done').filter(isWanted(call))
    const { aaData, ...totals } = paged(
      finished.sort((a, b) => b.changed.localeCompare(a.changed)),
      call.fields,
    )
    return { ...totals, aaData: aaData.map((affair) => asFinished(call.world, affair)) }
  },
  'GET /bpm/run_ext/bpmRun/instances/finished_form_info': () => flows.map(({ form, name }) => ({ id: form.id, name })),

  'POST /bpm/run_ext/bpmRun/def_{0}/{1}/{2}/nextNodeInfo': (call) => {
    const affair = affairOf(call, call.path[1])
    return asGroup(call, affair, targetsOf(call, affair, taskOf(call, affair, call.path[2])))
  },
  'GET /bpm/run_ext/bpmRun/def_{0}/{1}/players': (call) => {
    const affair = affairOf(call, call.path[1])
    const players = [affair.starter, ...affair.tasks.map(({ seat }) => seat)]
    return people(call.world)
      .seats.filter((seat) => players.includes(seat.id))
      .map((seat) => asIdentity(call.world, seat))
  },
} satisfies AnswersTo<'affair'>
void affairs
