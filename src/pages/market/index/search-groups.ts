import type { MarketHits, MarketResourceType } from '@/http/groups/market'
import type { CardOptions } from '@/components/market/cards/cards'
import type { ListKey } from '@/components/market/lists/kinds'

/** Search results of one type. The search page shows the first two. */
export interface SearchGroup {
  name: string
  /** The list that shows all of them. */
  key: ListKey
  /** The list whose cards are used. */
  cards: ListKey
  type: string
  card?: CardOptions
  list: { id: string }[]
  hasMore: boolean
}

const maxHitsPerGroup = 2

/** Groups search results by type and leaves out types without results. */
export function groupHits(hits: Partial<MarketHits>, types: MarketResourceType[]): SearchGroup[] {
  const article = (name: string, type: string, key: ListKey, found?: { id: string }[]) => ({
    name,
    type,
    key,
    cards: 'information-list' as const,
    card: { type, tag: name },
    found,
  })
  const offer = (name: string, type: 'service' | 'enterprise' | 'expert' | 'goods') => {
    const key = `${type}-list` as const
    return { name, type, key, cards: key, found: hits[type] }
  }
  const documents = new Map(hits.document?.map(({ type, resourceVoList }) => [type, resourceVoList]))
  return [
    offer('服务', 'service'),
    offer('企业', 'enterprise'),
    offer('专家', 'expert'),
    offer('商品', 'goods'),
    article('企业案例', 'case', 'case-list', hits.enterpriseCase),
    ...types.map(({ name, type }) => article(name, type, 'information-list', documents.get(type))),
  ]
    .map(({ found, ...group }) => ({
      ...group,
      list: found?.slice(0, maxHitsPerGroup) ?? [],
      hasMore: (found?.length ?? 0) > maxHitsPerGroup,
    }))
    .filter(({ list }) => list.length > 0)
}
