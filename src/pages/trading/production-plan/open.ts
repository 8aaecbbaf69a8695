import { openWith } from '@/shell/page-api'

/** Shows the plan of an order, without editing. */
export const showPlan = (id: string) => openWith('/pages/trading/production-plan/edit', { query: { id } })

/** Opens a plan, which can be edited if its status is 3 (not started); -1 creates a new one. */
export const editPlan = (status: number, id?: string) => openWith('/pages/trading/production-plan/edit', { query: { id, status } })
