/*
 * Keeps a calendar per world and works out on request which tasks fall on a given day. Repeating
 * tasks are stored once, as a rule; isOnDate tests the rule against a date, and tasksOn turns the
 * matches into rows with concrete start and end times. The month view calls tasksOn for each date
 * and the day list calls it once. Dates and times are compared as strings throughout, so saving
 * pads their numbers first.
 */
import type { ScheduleRow, ScheduleTask } from '../../src/http/groups/schedule'
import { ensureFound, ownFields, paged, perWorld, refuse, type HandlersFor, type Call } from '../core'
import { people } from '../people'
import { day, timestamp } from '../sample'

/**
 * timeType decides how the times are read: with 0 they are full timestamps of a single event,
 * otherwise times of day that apply to each repetition.
 */
interface Task extends ScheduleTask {
  unit: string
  /** The first day of a repeating task. */
  since: string
}

const tasks = perWorld((world): Task[] => {
  const { memberships, persons } = people(world)
  const own = memberships.find(({ id }) => id === 'i103')!
  // The participants are stored as JSON text, which tasksOn searches for a quoted membership id.
  const person = JSON.stringify([
    { type: 'person', name: persons.find(({ id }) => id === own.person)!.name, sourceId: own.id, personId: own.person },
  ])
  // `more` is spread last, so a sample can override any default, including `since`.
  const task = (i: number, project: string, more: Partial<Task>): Task => ({
    taskId: `task${i}`,
    createIdentity: own.id,
    unit: own.unit,
    since: day(-60),
    project,
    timeType: 0,
    startTime: '',
    endTime: '',
    person,
    remindType: '0',
    place: '',
    ...more,
  })
  const once = (days: number, from: string, to: string) => ({ startTime: timestamp(days, from), endTime: timestamp(days, to) })
  return [
    task(1, '部门晨会', { timeType: 2, week: '1', startTime: '09:00:00', endTime: '09:30:00', place: '三楼会议室' }),
    task(2, '核对本周完工数', { timeType: 2, week: '5', startTime: '08:30:00', endTime: '08:45:00' }),
    task(3, '月度经营分析会', { timeType: 3, month: '25', startTime: '14:00:00', endTime: '16:00:00', place: '多功能厅' }),
    task(4, '宁波东海精工来访', { ...once(0, '10:00', '11:30'), place: '一楼接待室' }),
    task(5, '年度框架合同评审', once(0, '15:00', '16:30')),
    task(6, '新设备验收', { ...once(2, '09:30', '12:00'), place: '机加工车间' }),
    task(7, '赴常州拜访客户', { ...once(5, '08:00', '18:00'), place: '常州华东电机有限公司' }),
    task(8, '消防演练', { ...once(-4, '15:00', '16:00'), place: '厂区广场' }),
    task(9, '盘点成品库', { timeType: 5, intervalDay: '10', startTime: '13:30:00', endTime: '17:00:00', since: day(-21) }),
  ]
})

/**
 * Takes a single parameter on purpose: `replace` also passes the offset and the whole string,
 * which are ignored here.
 */
const padNumber = (text: string) => text.padStart(2, '0')
/** "2026-3-5 9:5:0" → "2026-03-05 09:05:00" */
const padNumbers = (text: string) => text.replace(/\d+/g, padNumber)
/**
 * A date without a time is parsed as UTC and toISOString writes UTC, so the local time zone can't
 * shift the result: "2026-02-28" gives "2026-03-01".
 */
const dayAfter = (date: string) => new Date(Date.parse(date) + 86_400_000).toISOString().slice(0, 10)
const days = (from: string, to: string) => Math.round((Date.parse(to) - Date.parse(from)) / 86_400_000)

function isOnDate({ timeType, startTime, endTime, since, week, month, year = '', intervalDay }: Task, date: string): boolean {
  // Both ends are included, so an event over several days shows on each of them. String order
  // equals date order because the parts are zero-padded.
  if (Number(timeType) === 0) return startTime.slice(0, 10) <= date && date <= endTime.slice(0, 10)
  if (date < since) return false
  // Looks up the rule by timeType; an unlisted type yields undefined and the task is left out.
  // Sunday's 0 becomes 7 to match `week`. A `month` of 31 skips shorter months. `year` is a month
  // and day, "3-5" matching "03-05". With an interval of 10 and a start on the 1st, the 11th and
  // 21st match; a missing interval counts as 1.
  return {
    1: true,
    2: (new Date(`${date}T12:00`).getDay() || 7) === Number(week),
    3: Number(date.slice(8)) === Number(month),
    4: padNumbers(year) === date.slice(5),
    5: days(since, date) % (Number(intervalDay) || 1) === 0,
  }[Number(timeType)]!
}

/** The tasks of a day that the caller takes part in or has created. */
function tasksOn({ world, unit, membership }: Call, date: string): ScheduleRow[] {
  // The quotes around the id keep "i10" from matching "i103" in the participant text.
  return tasks(world)
    .filter(
      (task) =>
        task.unit === unit.id &&
        (task.createIdentity === membership.id || task.person.includes(`"${membership.id}"`)) &&
        isOnDate(task, date),
    )
    .map(({ taskId, project, timeType, startTime, endTime }) => {
      // An end before the start means that a repeating task runs past midnight: 22:00:00 to
      // 06:00:00 ends on the following day.
      const lastDay = endTime < startTime ? dayAfter(date) : date
      const [from, to] = Number(timeType) ? [`${date} ${startTime}`, `${lastDay} ${endTime}`] : [startTime, endTime]
      // The id joins task and date, since a repeating task gives a row for each day;
      // scheduleTaskInstanceById cuts it at '@' to find the task again.
      return { id: `${taskId}@${date}`, project, startTimeThis: from, endTimeThis: to }
    })
    .sort((a, b) => a.startTimeThis.localeCompare(b.startTimeThis))
}

const taskOf = ({ world, unit }: Call, id: string | undefined): Task =>
  ensureFound(
    tasks(world).find((task) => task.unit === unit.id && task.taskId === id),
    '日程不存在',
  )

export default {
  'GET /scheduleTaskInstance/scheduleTaskInstancesMonth': (call) => {
    const { month = day().slice(0, 7) } = call.fields
    // Day 0 of the following month is the last day of this one. The month's number, 1-based,
    // serves as that following month's 0-based index: "2026-02" gives 28.
    const length = new Date(Number(month.slice(0, 4)), Number(month.slice(5)), 0).getDate()
    const dates = Array.from({ length }, (_, i) => `${month}-${padNumber(String(i + 1))}`)
    // 0: no tasks, 1: tasks today or later, 3: only past tasks.
    return Object.fromEntries(dates.map((date) => [date, tasksOn(call, date).length && (date < day() ? 3 : 1)]))
  },
  'GET /schedulePortalet/getDateList': (call) => {
    const { day: date = day(), hideDelaySchedule, startTimeDesc, project = '' } = call.fields
    const rows = tasksOn(call, date).filter(
      (row) => row.project.includes(project) && (hideDelaySchedule !== 'true' || row.endTimeThis >= timestamp()),
    )
    // Reversing in place is harmless, because tasksOn and the filter have built new arrays.
    return paged(startTimeDesc === 'true' ? rows.reverse() : rows, call.fields)
  },
  'GET /scheduleTaskInstance/scheduleTaskInstanceById': (call): ScheduleTask => taskOf(call, call.fields.id?.split('@')[0]),
  'POST /scheduleTaskInstance/saveUpdateScheduleTask': (call) => {
    const { world, unit, membership } = call
    const { id, ...record } = ownFields(call.fields)
    // Padding must come before the comparison below: "9:00" would sort after "10:00", but "09:00"
    // doesn't.
    const [startTime, endTime] = [padNumbers(record.startTime ?? ''), padNumbers(record.endTime ?? '')]
    if (!record.project) refuse('请填写事件名称')
    if (!startTime || !endTime) refuse('请选择开始时间和结束时间')
    // A repeating task may last until the next morning.
    if (!Number(record.timeType) && endTime < startTime) refuse('结束时间不能早于开始时间')
    const saved = { ...record, timeType: Number(record.timeType), startTime, endTime }
    if (id) {
      const task = taskOf(call, id)
      if (task.createIdentity !== membership.id) refuse('只有创建人可以修改日程')
      // Changes the stored object in place, so fields that weren't sent keep their values. The
      // creator is written last, over any createIdentity in the request.
      Object.assign(task, saved, { createIdentity: membership.id })
      return
    }
    const empty = { project: '', person: '[]', remindType: '', place: '' }
    // The spread order matters: submitted fields replace the blanks, while the new id, creator,
    // unit and first day replace anything submitted under those names.
    tasks(world).push({ ...empty, ...saved, taskId: world.newId('task'), createIdentity: membership.id, unit: unit.id, since: day() })
  },
  'POST /scheduleTaskInstance/delScheduleTask': (call) => {
    const all = tasks(call.world)
    // taskOf must find the task first, as indexOf would otherwise give -1 and splice would remove
    // the last task.
    all.splice(all.indexOf(taskOf(call, call.fields.taskId)), 1)
  },
} satisfies HandlersFor<'schedule'>
