import type { MarketExpertDetail } from '@/http/groups/market'
import { definePageApi, openWith } from '@/shell/page-api'

export const openExpert = (id: string) => openWith('/pages/market/expert-detail/index', { query: { id } })

export const expertInfo = definePageApi<MarketExpertDetail & { sourceType?: 'requirement'; demand?: string }>(
  '/pages/market/expert-detail/info',
)

/** `demand`: id of the requirement to which the expert can be added. */
export const openExpertInfo = (expert: MarketExpertDetail, demand?: string) =>
  expertInfo.open(demand ? { ...expert, sourceType: 'requirement', demand } : expert)
