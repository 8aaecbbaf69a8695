import type { RescueTask } from '@/http/groups/rescue'
import { definePageApi } from '@/shell/page-api'

export const resourceRequest = definePageApi<{ data: RescueTask }>('/pages/rescue/apply-resource/index', 'transferMsg')

/** `rescuer`: selects a reason for another vehicle. Other roles select a type of malfunction. */
export const askForResource = (task: RescueTask, rescuer: boolean) =>
  resourceRequest.open({ data: task }, {}, { rescueType: String(rescuer) })
