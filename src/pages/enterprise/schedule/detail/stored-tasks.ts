import { pageOf } from '@/components/kolt-paging/paged-list'
import { quiet, background } from '@/http/endpoints'
import { ApiError } from '@/http/envelope'
import type { ScheduleRow } from '@/http/groups/schedule'
import { firstDay, type SubmittedTask } from './task'

type Schedule = HelperObject['api']['schedule']

async function loadRows(schedule: Schedule, day: string, project = ''): Promise<ScheduleRow[]> {
  const query = { day, project, hideDelaySchedule: false, startTimeDesc: false, pageNum: 1, pageSize: 999 }
  return pageOf(await schedule.getScheduleByDayFromHome(query, background)).rows
}

/** Among these a new task stands: those of its name on the first day on which it falls. */
export const loadSimilarRows = (schedule: Schedule, task: SubmittedTask): Promise<ScheduleRow[]> =>
  loadRows(schedule, firstDay(task), task.project)

/** The server has no such task any more: it refuses it, and not only for being busy, as its day comes without it. */
export async function isTaskDeleted(schedule: Schedule, id: string, day: string): Promise<boolean> {
  const isRefused = await schedule.getScheduleById({ id }, quiet).then(
    (task) => !task,
    (failure) => {
      if (failure instanceof ApiError && failure.response.code !== undefined) return true
      throw failure
    },
  )
  return isRefused && !(await loadRows(schedule, day)).some((row) => row.id === id)
}
