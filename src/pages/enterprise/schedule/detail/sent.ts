import { quiet } from '@/http/endpoints'
import { CallError } from '@/http/envelope'
import type { ScheduleRow, ScheduleTask } from '@/http/groups/schedule'
import { firstDay, toForm, toTask, type SentTask } from './task'

type Schedule = HelperObject['api']['schedule']

/** Among these a new task stands: those of its name on the first day on which it falls. */
export async function likelyRows(schedule: Schedule, task: SentTask): Promise<ScheduleRow[]> {
  const asked = { day: firstDay(task), project: task.project, hideDelaySchedule: false, startTimeDesc: false, pageNum: 1, pageSize: 999 }
  return (await schedule.getScheduleByDayFromHome(asked, quiet)).aaData
}

export const isSame = (stored: ScheduleTask, task: SentTask): boolean => JSON.stringify(toTask(toForm(stored))) === JSON.stringify(task)

/** The server answers, and has no such task any more. */
export const isGone = (schedule: Schedule, id: string): Promise<boolean> =>
  schedule.getScheduleById({ id }, quiet).then(
    () => false,
    (failure) => failure instanceof CallError && !failure.isLost,
  )
