import type { MarketEnterpriseDetail } from '@/http/groups/market'
import { openWith } from '@/shell/opening'

/** Without a city the enterprise is shown as in the city that the user has chosen. */
export const openEnterprise = (enterpriseId: string, cityCode?: string) =>
  openWith('/pages/market/enterprise-detail/index', { query: { enterpriseId, ...(cityCode && { cityCode }) } })

/** `demand`: the requirement to which the enterprise can be added. */
export const openEnterpriseInfo = (enterprise: MarketEnterpriseDetail, demand?: string) =>
  openWith('/pages/market/enterprise-detail/info', { record: demand ? { ...enterprise, sourceType: 'requirement', demand } : enterprise })
