import { definePageApi } from '@/shell/page-api'
import type { PendingTaskMessage } from '@/static/mixins/pendingTasks'

export const approval = definePageApi<PendingTaskMessage, { decided: void }>('/pages/bcenterbiz/approval/index')

/** A request that came through the chat, for the user to decide. */
export const openApproval = (request: PendingTaskMessage, decided?: () => void) => approval.open(request, decided && { decided })
