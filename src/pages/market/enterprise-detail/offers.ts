/*
 * Builds the lists of one enterprise's page, each paired with a count that is loaded separately.
 */
import { loadable, type Loadable } from '@/components/kolt-loadable/loadable'
import { typeList, type MarketListKind } from '@/components/market/lists/kinds'
import { loadMarketPage, marketList, type MarketList } from '@/components/market/lists/market-list'
import { quiet } from '@/http/endpoints'

/**
 * Taken by position, first and fourth, so reordering `typeList` would put other kinds here.
 */
const [services, , , goods] = typeList as [MarketListKind, MarketListKind, MarketListKind, MarketListKind]

/** The lists that an enterprise's page can show. */
const kinds: MarketListKind[] = [
  { ...services, name: '企业服务', icon: undefined },
  { name: '企业案例', key: 'case-list', type: 'case', defaultParams: {} },
  { ...goods, name: '配套产品', icon: undefined },
]

export interface CountedList {
  list: MarketList
  /** Number of records; an empty list isn't shown. */
  total: Loadable<number>
}

/**
 * `enterpriseId` is merged into the default parameters to limit each list. The count requests just
 * two records, as only `total` is read, and a missing result counts as 0.
 */
export const toCountedLists = (page: Parameters<typeof marketList>[0], enterpriseId: string): CountedList[] =>
  kinds.map((kind) => ({
    list: marketList(page, { ...kind, defaultParams: { ...kind.defaultParams, enterpriseId } }, false),
    total: loadable(async () => Number((await loadMarketPage(page, kind, { enterpriseId }, { num: 1, size: 2 }, quiet))?.total ?? 0)),
  }))
