import { affairs, countAffairs, flows } from '../affairs'
import { found, paged, type Answers } from '../frame'
import { people, seatsOf } from '../people'
import { asIdentity } from './org'

export default {
  'GET /aggregation/message/num': (call) => countAffairs(affairs(call.world), seatsOf(call)),
  'GET /affair/affairs/{0}/state_info': ({ world, path: [id] }) => {
    const affair = found(affairs(world).find((it) => it.id === id))
    return {
      id: affair.id,
      sysId: people(world).units.find((unit) => unit.id === affair.unit)!.uniqueCode,
      businessType: 'AFFAIR_BPM_NAME',
      level: affair.level,
      data: { bizId: affair.flow, dataId: affair.id, taskId: `task-${affair.id}` },
    }
  },
  'GET /bpm/run_ext/bpmRun/def_{0}/{1}/players': ({ world, unit, path: [flow, id] }) => {
    const affair = found(affairs(world).find((it) => it.unit === unit.id && it.flow === flow && it.id === id))
    const players = [affair.creator, ...affair.handled, affair.handler]
    return people(world)
      .seats.filter((seat) => players.includes(seat.id))
      .map((seat) => asIdentity(world, seat))
  },
  'GET /bpm/run_ext/bpmRun/instances/finished_form_info': () => flows,
  'GET /bpm/run_ext/bpmRun/instances/finished_list': ({ world, unit, fields: { formIds, title = '', ...fields } }) => {
    const { persons, seats } = people(world)
    const creatorOf = (id: string) => persons.find((person) => person.id === seats.find((seat) => seat.id === id)!.person)!
    return paged(
      affairs(world)
        .filter(
          (it) => it.unit === unit.id && !it.handler && it.title.includes(title) && (!formIds || formIds.split(',').includes(it.flow)),
        )
        .map((it) => ({
          id: it.id,
          createName: creatorOf(it.creator).name,
          senderLogoId: creatorOf(it.creator).logo,
          nodeName: it.title,
          bpmDefName: flows.find(({ id }) => id === it.flow)!.name,
          level: it.level,
          gmtCreate: it.created,
        })),
      fields,
    )
  },
} satisfies Answers
