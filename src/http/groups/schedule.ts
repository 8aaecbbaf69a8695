import type { EndpointGroup } from '../endpoints'

/** A task on a day of the calendar. */
export interface ScheduleRow {
  /** The id of the occurrence, not of the task. */
  id: string
  project: string
  /** "yyyy-MM-dd HH:mm:ss" */
  startTimeThis: string
  endTimeThis: string
}

export interface ScheduleTask {
  /** The task to which the opened occurrence belongs; sent back as `id`. */
  taskId: string
  createIdentity: string
  project: string
  /** 0 once, 1 daily, 2 weekly, 3 monthly, 4 yearly, 5 every n days. */
  timeType: number
  /** 1 is Monday. */
  week?: string
  /** The day of the month. */
  month?: string
  /** Month and day. */
  year?: string
  intervalDay?: string
  startTime: string
  endTime: string
  /** A list of persons as JSON text. */
  person: string
  remindType: string
  place: string
}

export interface ScheduleResponses {
  /** How many tasks a day has. */
  getScheduleByMonth: Record<string, number>
  getScheduleByDayFromHome: { aaData?: ScheduleRow[] }
  getScheduleById: ScheduleTask
}

export const schedule = {
  gets: [
    ['getScheduleByMonth', '/scheduleTaskInstance/scheduleTaskInstancesMonth/'],
    ['getScheduleByDayFromHome', '/schedulePortalet/getDateList/'],
    ['getScheduleByDay', '/scheduleTaskInstance/scheduleTaskInstancesDay/'],
    ['getScheduleById', '/scheduleTaskInstance/scheduleTaskInstanceById/'],
  ],
  posts: [
    ['new', '/scheduleTaskInstance/saveUpdateScheduleTask/'],
    ['delete', '/scheduleTaskInstance/delScheduleTask/'],
  ],
} as const satisfies EndpointGroup
