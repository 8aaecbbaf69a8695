import type { MarketHome } from '@/http/groups/market'
import { getImgUrl } from '@/utils/market'

/** A slide on the market's home page: an article or a case. */
export interface MarketSwiperItem {
  id: string
  title: string
  promotionalContent: string
  /** Address of its image. */
  url: string
  tag: string
  type: 'policy' | 'news' | 'case'
}

const maxPerKind = 2

/** `home` is `null` if there are no articles. */
export function toSwiperItems(home: MarketHome | null): MarketSwiperItem[] {
  const toItems = <T extends { image: string }>(records: T[] | null | undefined, tag: string, type: MarketSwiperItem['type']) =>
    (records ?? []).slice(0, maxPerKind).map((record) => ({ ...record, url: getImgUrl(record.image), tag, type }))
  return [
    ...toItems(home?.policy, '政策', 'policy'),
    ...(home?.document ?? []).flatMap(({ name, resourceVoList }) => toItems(resourceVoList, name, 'news')),
    ...toItems(home?.enterpriseCase, '案例', 'case').map((item) => ({ ...item, title: item.name })),
  ]
}
