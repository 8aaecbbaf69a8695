import type { MarketEnterpriseDetail } from '@/http/groups/market'
import { definePageApi, openWith } from '@/shell/page-api'

/** Without `cityCode`, the page uses the selected city. */
export const openEnterprise = (enterpriseId: string, cityCode?: string) =>
  openWith('/pages/market/enterprise-detail/index', { query: { enterpriseId, ...(cityCode && { cityCode }) } })

export const enterpriseInfo = definePageApi<MarketEnterpriseDetail & { sourceType?: 'requirement'; demand?: string }>(
  '/pages/market/enterprise-detail/info',
)

/** `demand`: id of the requirement to which the enterprise can be added. */
export const openEnterpriseInfo = (enterprise: MarketEnterpriseDetail, demand?: string) =>
  enterpriseInfo.open(demand ? { ...enterprise, sourceType: 'requirement', demand } : enterprise)
