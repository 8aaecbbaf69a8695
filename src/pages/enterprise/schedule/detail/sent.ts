import { quiet } from '@/http/endpoints'
import { CallError } from '@/http/envelope'
import type { ScheduleTask } from '@/http/groups/schedule'
import { firstDay, type SentTask } from './task'

type Schedule = HelperObject['api']['schedule']

/** Looks for a task that was sent without an answer, on the first day on which it falls. */
export async function findSent(schedule: Schedule, task: SentTask): Promise<ScheduleTask | undefined> {
  const asked = { day: firstDay(task), project: task.project, hideDelaySchedule: false, startTimeDesc: false, pageNum: 1, pageSize: 999 }
  const { aaData } = await schedule.getScheduleByDayFromHome(asked, quiet)
  const row = aaData.find(
    ({ project, startTimeThis, endTimeThis }) =>
      project === task.project && startTimeThis.endsWith(task.startTime) && endTimeThis.endsWith(task.endTime),
  )
  return row && schedule.getScheduleById({ id: row.id }, quiet)
}

/** The server answers, and has no such task any more. */
export const isGone = (schedule: Schedule, id: string): Promise<boolean> =>
  schedule.getScheduleById({ id }, quiet).then(
    () => false,
    (failure) => failure instanceof CallError && !failure.isLost,
  )
