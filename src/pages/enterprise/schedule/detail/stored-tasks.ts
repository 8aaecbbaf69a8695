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

/** Tasks with the same name on the first day of `task`, to find it after its creation. */
export const loadSimilarRows = (schedule: Schedule, task: SubmittedTask): Promise<ScheduleRow[]> =>
  loadRows(schedule, firstDay(task), task.project)

/** The server refuses the task, and its day no longer contains it: the refusal alone could have another reason. */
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
