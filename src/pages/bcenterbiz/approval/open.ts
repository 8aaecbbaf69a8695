import { definePageApi } from '@/shell/page-api'
import type { PendingTaskMessage } from '@/static/mixins/todoMixin'

export const approval = definePageApi<PendingTaskMessage, { decided: void }>('/pages/bcenterbiz/approval/index')

/** Shows a request from the chat. `decided` is called after the decision. */
export const openApproval = (request: PendingTaskMessage, decided?: () => void) => approval.open(request, decided && { decided })
