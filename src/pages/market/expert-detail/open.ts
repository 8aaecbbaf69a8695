import type { MarketExpertDetail } from '@/http/groups/market'
import { openWith } from '@/shell/opening'

export const openExpert = (id: string) => openWith('/pages/market/expert-detail/index', { query: { id } })

/** `demand`: the requirement to which the expert can be added. */
export const openExpertInfo = (expert: MarketExpertDetail, demand?: string) =>
  openWith('/pages/market/expert-detail/info', { record: demand ? { ...expert, sourceType: 'requirement', demand } : expert })
