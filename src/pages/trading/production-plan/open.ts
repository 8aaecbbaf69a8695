import { openWith } from '@/shell/page-api'

/** The plan behind an order, only to be read. */
export const showPlan = (id: string) => openWith('/pages/trading/production-plan/edit', { query: { id } })

/** A plan that has begun (its status says so) is only shown; -1 is for a new one. */
export const editPlan = (status: number, id?: string) => openWith('/pages/trading/production-plan/edit', { query: { id, status } })
