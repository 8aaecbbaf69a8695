import type { DemandRecord } from '@/http/groups/market'
import { definePageApi } from '@/shell/page-api'

/** What a list knows of a requirement; the page shows it until the whole has come. */
export type KnownRequirement = Pick<DemandRecord, 'id'> & Partial<DemandRecord>

export const requirement = definePageApi<KnownRequirement, { cancelled: DemandRecord['demandAllocatedStatus'] }>(
  '/pages/bcenterbiz/mine/my-requirement-info/index',
  'acceptDataFromOpenerPage',
)

/** Shows a requirement of the user with the providers that were asked; once he takes it back there, `cancelled` hears its new state. */
export const showRequirement = (known: KnownRequirement, cancelled = (_: DemandRecord['demandAllocatedStatus']) => {}) =>
  requirement.open(known, { cancelled }, { id: known.id })
