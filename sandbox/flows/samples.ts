import dayjs from 'dayjs'
import type { Affair } from '../affairs'
import type { Place } from '../forms/fields'
import { reader, recordsOf, type FormRecord } from '../forms/records'
import type { World } from '../frame'
import { people } from '../people'
import { pick } from '../sample'
import { flows } from './catalogue'
import { startStep, type Flow } from './flow'
import { openTasks, type Scene } from './scene'
import { handle, start } from './steps'
import { sendBack, waysBack } from './turning'

const words = ['同意', '', '情况属实，同意', '请按流程办理', '已核对']

/** How many steps of a sample affair are done; nothing when its record was never handed in. */
function progressOf({ form, tells }: Flow, record: FormRecord, i: number, count: number): number | undefined {
  if (!tells) return i < count * 0.4 ? Infinity : pick([2, 0, 1, 3], i)
  if (reader(form, record).text(tells.at) !== tells.running) return Infinity
  return i === count - 1 ? undefined : 1
}

function play(place: Place, flow: Flow, record: FormRecord, i: number, count: number): Affair | undefined {
  const { seats, persons } = people(place.world)
  const applicant = persons.find(({ name }) => name === reader(flow.form, record).text('applicant'))
  const starter = seats.find(({ unit, person }) => unit === place.unit.id && person === applicant?.id)
  const steps = progressOf(flow, record, i, count)
  if (!starter || steps === undefined) return undefined

  const now = dayjs()
  const write = (time: dayjs.Dayjs) => time.format('YYYY-MM-DD HH:mm:ss')
  // People work by day.
  const begun = dayjs(record.created).hour(8 + ((i * 3) % 9))
  const scene: Scene = {
    ...place,
    at: write(begun.isBefore(now) ? begun : begun.subtract(1, 'day')),
    choose: (_, offered) => [pick(offered, i + 3)],
  }
  const level = i % 9 === 6 ? 3 : i % 5 === 3 ? 2 : 1
  const affair = start(scene, flow, record, starter.id, level, {})
  const later = (minutes: number) => {
    const time = dayjs(scene.at).add(minutes, 'minute')
    scene.at = write(time.isBefore(now) ? time : now.subtract(1, 'minute'))
  }
  for (let n = 0; n < steps && openTasks(affair)[0]; n++) {
    later(47 + ((i * 31 + n * 17) % 100))
    handle(scene, affair, openTasks(affair)[0]!, { opinion: pick(words, i + n) })
  }
  const [task] = openTasks(affair)
  const isUnclear = task && steps === 0 && i % 5 === 0
  if (isUnclear && waysBack(scene, affair, task).PreviousNode?.[0]?.step.id === startStep) {
    later(35)
    sendBack(scene, affair, task, { opinion: '请补充说明后再提交' }, { [startStep]: [starter.id] })
  }
  return affair
}

/** Affairs on the sample records of every flow. */
export function seed(world: World): Affair[] {
  const units = people(world).units.filter(({ id }) => id === 'u1001' || id === 'u1002')
  return units.flatMap((unit) =>
    flows.flatMap((flow) => {
      const place = { world, unit }
      // Sample records are hours old; what people have made since then they start themselves.
      const records = recordsOf(place, flow.form).filter(({ created }) => dayjs(created).isBefore(dayjs().subtract(1, 'hour')))
      return records.map((record, i) => play(place, flow, record, i, records.length)).filter((affair) => affair !== undefined)
    }),
  )
}
