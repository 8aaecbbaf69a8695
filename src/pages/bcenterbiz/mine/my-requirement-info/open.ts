import type { DemandRecord } from '@/http/groups/market'
import { definePageApi } from '@/shell/page-api'

/** What a list knows of a requirement; the page shows it until the details are loaded. */
export type KnownRequirement = Pick<DemandRecord, 'id'> & Partial<DemandRecord>

export const requirement = definePageApi<KnownRequirement, { cancelled: DemandRecord['demandAllocatedStatus'] }>(
  '/pages/bcenterbiz/mine/my-requirement-info/index',
  'acceptDataFromOpenerPage',
)

/** Shows a requirement of the user with the providers who were asked. If the user cancels it there, `cancelled` receives its new status. */
export const showRequirement = (known: KnownRequirement, cancelled = (_: DemandRecord['demandAllocatedStatus']) => {}) =>
  requirement.open(known, { cancelled }, { id: known.id })
