import { doorTo } from '@/shell/opening'

export const productionPlan = doorTo('/pages/trading/production-plan/edit')

/** The plan behind an order, only to be read. */
export const showPlan = (id: string) => productionPlan.open({}, {}, { id })
