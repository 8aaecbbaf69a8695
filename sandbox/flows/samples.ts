import dayjs from 'dayjs'
import type { Affair } from '../affairs'
import { reader, recordsOf, type FormRecord } from '../forms/records'
import type { World } from '../frame'
import { people } from '../people'
import { pick } from '../sample'
import { flows } from './catalogue'
import type { Flow } from './flow'
import { firstStep, targetsAfter } from './road'
import { handle, openTasks, start, targetsOf, usualWay, type Scene } from './steps'

const words = ['同意', '', '情况属实，同意', '请按流程办理', '已核对']

/** How many steps of a sample affair are done; nothing when its record was never handed in. */
function progressOf({ form, tells }: Flow, record: FormRecord, i: number, count: number): number | undefined {
  const isOld = i < count * 0.4
  if (!tells) return isOld ? Infinity : i % 3
  if (reader(form, record).text(tells.at) !== tells.running) return Infinity
  return i === count - 1 ? undefined : 1
}

/** Affairs on the sample records of every flow. */
export function seed(world: World): Affair[] {
  const { units, seats, persons } = people(world)
  const made: Affair[] = []
  for (const unit of units.filter(({ id }) => id === 'u1001' || id === 'u1002')) {
    for (const flow of flows) {
      const records = recordsOf({ world, unit }, flow.form)
      for (const [i, record] of records.entries()) {
        const name = reader(flow.form, record).text('applicant')
        const starter = seats.find((seat) => seat.unit === unit.id && persons.find(({ id }) => id === seat.person)!.name === name)
        const steps = progressOf(flow, record, i, records.length)
        if (!starter || steps === undefined) continue
        const scene: Scene = { world, unit, at: record.created }
        const way = (targets: ReturnType<typeof targetsAfter>, affair: Pick<Affair, 'starter'>) =>
          usualWay(scene, affair, targets, (_, people) => [pick(people, i)])
        const progress = { read: reader(flow.form, record), isOpen: () => false }
        const first = way(targetsAfter(flow, firstStep.id, progress), { starter: starter.id })
        const affair = start(scene, flow, record, starter.id, i % 9 === 2 ? 3 : i % 7 === 3 ? 2 : 1, {}, first)
        for (let n = 0; n < steps && openTasks(affair)[0]; n++) {
          const task = openTasks(affair)[0]!
          scene.at = dayjs(scene.at)
            .add(47 + ((i * 31 + n * 17) % 100), 'minute')
            .format('YYYY-MM-DD HH:mm:ss')
          handle(scene, affair, task, { opinion: pick(words, i + n) }, way(targetsOf(scene, affair, task), affair))
        }
        made.push(affair)
      }
    }
  }
  return made
}
