import type { MarketHits, MarketResourceType } from '@/http/groups/market'
import type { CardOptions } from '@/components/market/cards/cards'
import type { ListKey } from '@/components/market/lists/kinds'

/** The hits of one kind, of which the search shows the first two. */
export interface SearchGroup {
  name: string
  /** The list that has all of them. */
  key: ListKey
  /** The list whose cards show them. */
  cards: ListKey
  type: string
  card?: CardOptions
  list: { id: string }[]
  hasMore: boolean
}

const maxHitsPerGroup = 2

/** What a search has found, kind by kind; kinds without a hit are left out. */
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
