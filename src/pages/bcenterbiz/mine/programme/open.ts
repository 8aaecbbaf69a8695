import type { DemandStatus } from '@/http/groups/market'
import { pages } from '@/shell/pages'

export interface Consultation {
  /** The provider's name. */
  title: string
  nicheId: string
  /** The requirement. */
  demandId: string
  /** The status of the requirement. */
  allocatedStatus: DemandStatus
}

/** The offers that one provider has made on a requirement. */
export const showOffers = (consultation: Consultation) => pages.open('/pages/bcenterbiz/mine/programme/index', { ...consultation })
