/** Identifies the request and the card of a list. */
export type ListKey = keyof typeof calls

export const calls = {
  'service-list': 'serviceList',
  'enterprise-list': 'enterpriseList',
  'expert-list': 'expertList',
  'goods-list': 'goodsList',
  'information-list': 'informationList',
  'case-list': 'merchantCaseList',
  'expert-service-list': 'expertServiceList',
} as const

export interface SortOrder {
  field: string
  order: 'ASC' | 'DESC'
}

export interface MarketSortOption extends SortOrder {
  name: string
}

export interface MarketQuery {
  sortOrder?: SortOrder
  /** The category selected in the filter. */
  subcategoryId?: string
  categoryId?: string
  type?: string
  enterpriseId?: string
  expertId?: string
}

/** One list that a page can show. */
export interface MarketListKind {
  name: string
  icon?: string
  key: ListKey
  /** The kind of its records: "service" …, "case" or the code of a resource type. */
  type: string
  /** The query before the user has sorted or filtered. */
  defaultParams: MarketQuery
}

const bestFirst: MarketQuery = { sortOrder: { field: 'COMPREHENSIVE_SCORE', order: 'DESC' } }

/** The lists of the market's home page. */
export const typeList: MarketListKind[] = [
  { name: '找服务', icon: 'zhaofuwu', key: 'service-list', type: 'service', defaultParams: bestFirst },
  { name: '找企业', icon: 'zhaoqiye', key: 'enterprise-list', type: 'enterprise', defaultParams: bestFirst },
  { name: '找专家', icon: 'zhaozhuanjia', key: 'expert-list', type: 'expert', defaultParams: bestFirst },
  { name: '找产品', icon: 'zhaochanpin', key: 'goods-list', type: 'goods', defaultParams: bestFirst },
]

const offers: MarketSortOption[] = [
  { field: 'COMPREHENSIVE_SCORE', name: '综合排序降序', order: 'DESC' },
  { field: 'COMPREHENSIVE_SCORE', name: '综合排序升序', order: 'ASC' },
  { field: 'SCORE', name: '评分从高到低', order: 'DESC' },
  { field: 'TURNOVER', name: '成交量从高到低', order: 'DESC' },
]
export const byDistance = 'LAT_LON_POINT'
const providers: MarketSortOption[] = [...offers, { field: byDistance, name: '距离最近', order: 'ASC' }]

/** The sort options by list; a list that is missing here has none. */
export const sortMap: Partial<Record<ListKey, MarketSortOption[]>> = {
  'service-list': offers,
  'expert-service-list': offers,
  'goods-list': offers,
  'enterprise-list': providers,
  'expert-list': providers,
}
