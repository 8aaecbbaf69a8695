import type { DemandRecord } from '@/http/groups/market'
import { doorTo } from '@/shell/opening'

/** What a list knows of a requirement; the page shows it until the whole has come. */
export type KnownRequirement = Pick<DemandRecord, 'id'> & Partial<DemandRecord>

export const requirement = doorTo<KnownRequirement>('/pages/bcenterbiz/mine/my-requirement-info/index', 'acceptDataFromOpenerPage')

/** Shows a requirement of the user with the providers that were asked. */
export const showRequirement = (known: KnownRequirement) => requirement.open(known, {}, { id: known.id })
