import { openWith } from '@/shell/opening'
import type { PendingTaskMessage } from '@/static/mixins/pendingTasks'

/** A request that came through the chat, for the user to decide. */
export const openApproval = (request: PendingTaskMessage) => openWith('/pages/bcenterbiz/approval/index', { record: request })
