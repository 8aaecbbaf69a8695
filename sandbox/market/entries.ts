import type { MarketEnterpriseDetail, MarketExpertDetail, SpuDetailVo, Recommended } from '../../src/http/groups/market'
import type { Trade } from './categories'

/** The properties that all lists of the market filter and sort by. */
export interface Entry {
  /** The code of its city. */
  city: string
  /** The ids of its categories, on all levels. */
  categories: Set<string>
  /** The text that is searched. */
  text: string
  score: number
  sold: number
  at?: [lat: number, lon: number]
}

export interface Enterprise extends Entry {
  kind: 'enterprise'
  /** The id in the market; that of the organisation is `detail.enterpriseVO.enterpriseId`. */
  id: string
  name: string
  address: string
  phone: string
  logo: string
  detail: MarketEnterpriseDetail
}

export interface Expert extends Entry {
  kind: 'expert'
  id: string
  name: string
  address: string
  phone: string
  detail: MarketExpertDetail
}
/** A service or goods. `detail` changes: orders reduce the stock of the variants. */
export interface Product extends Entry {
  id: string
  trade: Trade
  seller: Enterprise | Expert
  detail: Omit<SpuDetailVo, keyof Recommended>
}
