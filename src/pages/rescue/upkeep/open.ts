/*
 * Ties a rescue task and the `pageConfirm` callback to the upkeep page, so callers needn't know
 * its path.
 */
import type { RescueTask } from '@/http/groups/rescue'
import { definePageApi } from '@/shell/page-api'

export const upkeep = definePageApi<RescueTask, { pageConfirm: void }>('/pages/rescue/upkeep/index', 'acceptDataFromOpenerPage')

export const finishTask = (task: RescueTask, pageConfirm: () => void) => upkeep.open(task, { pageConfirm })
