import type { RescueTask } from '@/http/groups/rescue'
import { definePageApi } from '@/shell/page-api'

export const upkeep = definePageApi<RescueTask, { pageConfirm: void }>('/pages/rescue/upkeep/index', 'acceptDataFromOpenerPage')

/** Writes the bill of a task, which ends it. */
export const finishTask = (task: RescueTask, pageConfirm: () => void) => upkeep.open(task, { pageConfirm })
