import { reactive } from 'vue'
import { pageOf, pagedList, type PagedList, type PageRequest } from '@/components/kolt-paging/paged-list'
import { asJson, background, type ApiCall } from '@/http/endpoints'
import type { MarketPage } from '@/http/groups/market'
import { hideLoading, showLoading, toast } from '@/shell/notices'
import { cityCodeOf, type InCity } from '../city'
import { byDistance, calls, type MarketListKind, type MarketQuery, type SortOrder } from './kinds'
import { locateDevice, toLatLng } from '../device-location'

/** What the page around a list says of it, at each load anew. */
interface Host extends InCity {
  /** The keyword. */
  matchText?: string
}

export interface MarketList extends MarketListKind {
  queryParams: MarketQuery
  list: PagedList<{ id: string }>
  /** An order of none is the server's own. */
  changeSort(sort: Partial<SortOrder>): Promise<void>
  /** No id: everything. */
  changeSubCategory(id: string): void
  /** Begins again without the user's order and filter. */
  resetAndReload(): void
  /** Its tab was tapped: where he is already, his order and filter stay. */
  choose(isShown: boolean): void
}

export async function askPage(host: Host, { key }: MarketListKind, query: MarketQuery, { num, size }: PageRequest, options = background) {
  const ask = host.$d.api.market[calls[key]] as ApiCall<MarketPage<{ id: string }>>
  const cityCode = await cityCodeOf(host)
  return ask({ ...bodyOf(host, query), pageNum: num, pageSize: size, cityCode }, [], options, asJson)
}

/** A list of the market with its query. Keep one for each tab: it keeps its rows. */
export function marketList(host: Host, kind: MarketListKind, auto = true): MarketList {
  const question = () => JSON.stringify([host.vmCity.code, bodyOf(host, market.queryParams)])
  let asked = ''
  const find = async (page: PageRequest) => {
    asked = question()
    return pageOf(await askPage(host, kind, market.queryParams, page))
  }
  const market: MarketList = reactive({
    ...kind,
    queryParams: { ...kind.defaultParams },
    list: pagedList<{ id: string }>(find, { auto }),
    async changeSort({ field, order }: Partial<SortOrder>) {
      if (field === byDistance && !host.vmCity.lat && !(await storeDevicePosition(host))) return
      market.queryParams.sortOrder = field && order ? { field, order } : undefined
      void market.list.search()
    },
    changeSubCategory(id: string) {
      market.queryParams.subcategoryId = id || undefined
      void market.list.search()
    },
    resetAndReload() {
      market.queryParams = { ...kind.defaultParams }
      const { list } = market
      // Rows that answer the same question can be read meanwhile, also without a connection.
      void (list.num && !list.outdated && asked === question() ? list.reloadPages(3) : list.restart())
    },
    choose(isShown: boolean) {
      if (isShown) void market.list.reloadPages(3)
      else market.resetAndReload()
    },
  })
  return market
}

/** Whoever has not told where he is, is asked once more; without an answer nothing can be sorted by it. */
async function storeDevicePosition({ $d, vmCity }: Host): Promise<boolean> {
  showLoading('定位中')
  const device = await locateDevice().catch(() => undefined)
  hideLoading()
  if (device) $d.setStore('vmCity', { ...vmCity, ...toLatLng(device) })
  else toast('当前位置获取失败')
  return Boolean(device)
}

/** What a list is asked with. */
export function bodyOf({ vmCity, matchText }: Pick<Host, 'vmCity' | 'matchText'>, query: MarketQuery) {
  const { sortOrder } = query
  const isByDistance = sortOrder?.field === byDistance
  return {
    ...query,
    ...(isByDistance && { sortOrder: { ...sortOrder, lat: vmCity.lat, lon: vmCity.lng } }),
    ...(matchText && { matchText }),
  }
}
