import dayjs from 'dayjs'
import type { ScheduleTask } from '@/http/groups/schedule'
import { chinaNow } from '@/shell/clock'

export const timeTypes = ['一次性', '重复'] as const
export const repeatKinds = ['每天', '每周', '每月', '每年', '每隔'] as const
export const weekNames = ['星期一', '星期二', '星期三', '星期四', '星期五', '星期六', '星期日']
export const dayNames = Array.from({ length: 31 }, (_, i) => `每月${i + 1}号`)
export const reminderOptions = ['提前15分钟', '提前20分钟', '提前30分钟', '提前45分钟', '提前1小时', '提前2小时'].map((name, i) => ({
  name,
  key: String(i),
}))

export interface SchedulePerson {
  name: string
  /** The person's identity in the enterprise. */
  sourceId: string
  id?: string
  type?: string
  personId?: string
}

/** The values of the form. */
export interface TaskForm {
  project: string
  isRepeated: boolean
  /** Index in `repeatKinds`. */
  repeatKind: number
  /** Index in `weekNames` and in `dayNames`. */
  week: number
  month: number
  /** Month and day: "03-05". */
  year: string
  intervalDay: string
  startTime: string
  endTime: string
  persons: SchedulePerson[]
  /** The names of `persons`. */
  person: string
  remindType: string[]
  place: string
}

export const namesOf = (persons: { name: string }[], joint = ','): string => persons.map(({ name }) => name).join(joint)

export const newForm = (persons: SchedulePerson[] = []): TaskForm => ({
  project: '',
  isRepeated: false,
  repeatKind: 0,
  week: 0,
  month: 0,
  year: '',
  intervalDay: '',
  startTime: '',
  endTime: '',
  persons,
  person: namesOf(persons),
  remindType: ['0'],
  place: '',
})

function readPersons(text: string): SchedulePerson[] {
  try {
    const persons: unknown = JSON.parse(text)
    return Array.isArray(persons) ? persons : []
  } catch {
    return []
  }
}

export function toForm(task: ScheduleTask): TaskForm {
  const { project, startTime, endTime, place, remindType, week, month, year, intervalDay } = task
  const timeType = Number(task.timeType)
  const persons = readPersons(task.person)
  const form = { ...newForm(persons), person: namesOf(persons, ';'), project, startTime, endTime, place: place ?? '' }
  form.isRepeated = timeType > 0
  form.repeatKind = Math.max(0, timeType - 1)
  form.remindType = String(remindType ?? '')
    .split(',')
    .filter(Boolean)
  if (week) form.week = Number(week) - 1
  if (month) form.month = Number(month) - 1
  if (year) form.year = year
  if (intervalDay) form.intervalDay = String(intervalDay)
  return form
}

type TaskRecord = Omit<ScheduleTask, 'taskId' | 'createIdentity'>
/** Lists are merged with other users' changes entry by entry, and become text in `toRecord`. */
export type SubmittedTask = Omit<TaskRecord, 'person' | 'remindType'> & { person: SchedulePerson[]; remindType: string[] }

/** Of the repeat fields, contains only the one for the repeat kind. */
export function toTask(form: TaskForm): SubmittedTask {
  const { project, startTime, endTime, persons, place, remindType, isRepeated, repeatKind, week, month, year, intervalDay } = form
  const field = [{}, { week: String(week + 1) }, { month: String(month + 1) }, { year }, { intervalDay }][repeatKind]
  return {
    project,
    startTime,
    endTime,
    place,
    person: persons,
    remindType,
    timeType: isRepeated ? repeatKind + 1 : 0,
    ...(isRepeated && field),
  }
}

export const toRecord = ({ person, remindType, ...task }: SubmittedTask): TaskRecord => ({
  ...task,
  person: JSON.stringify(person.map((it, i) => (i ? it : { ...it, type: 'person' }))),
  remindType: remindType.toSorted().join(),
})

/** A stored task as it would be submitted. */
export const toSubmittedTask = (task: ScheduleTask): SubmittedTask => toTask(toForm(task))
/** A change of one field applies all of them. */
export const timeFields = ['timeType', 'week', 'month', 'year', 'intervalDay', 'startTime', 'endTime']

const dateTimeFormat = 'YYYY-MM-DD HH:mm:ss'

/** The initial start time: that of `before`; for a new task the next full hour today, or 09:00 on another day. */
export function suggestStart(day: string, before = '', now = dayjs(chinaNow())): string {
  if (before) return `${day} ${before.split(/[ T]/).at(-1)}`
  const isToday = now.format('YYYY-MM-DD') === day
  return (isToday ? now.startOf('hour').add(1, 'hour') : dayjs(`${day} 09:00`)).format(dateTimeFormat)
}

/** The times of repeating tasks have no date. */
const parseTime = (time = '') => dayjs(time.length > 8 ? time : `2000-01-01 ${time}`)

/** The initial end time: a moved task keeps its duration, a new one lasts an hour. */
export function suggestEnd(start: string, before?: Pick<ScheduleTask, 'startTime' | 'endTime'>): string {
  let duration = parseTime(before?.endTime).diff(parseTime(before?.startTime), 'second')
  // A repeating task may end after midnight.
  if (duration < 0) duration += 86_400
  return parseTime(start)
    .add(duration > 0 ? duration : 3600, 'second')
    .format(start.length > 8 ? dateTimeFormat : 'HH:mm:ss')
}

/** The day of a single task; of a repeating one the first day from today on. */
export function firstDay({ timeType, startTime, week, month, year }: SubmittedTask, now = dayjs(chinaNow())): string {
  if (!timeType) return startTime.slice(0, 10)
  const isTaskDay: Record<number, (day: dayjs.Dayjs) => boolean> = {
    2: (day) => (day.day() || 7) === Number(week),
    3: (day) => day.date() === Number(month),
    4: (day) => day.format('MM-DD') === year,
  }
  let day = now
  for (let i = 0; i < 1500 && isTaskDay[timeType]?.(day) === false; i++) day = day.add(1, 'day')
  return day.format('YYYY-MM-DD')
}
