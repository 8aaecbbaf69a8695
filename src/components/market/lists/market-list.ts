import { reactive } from 'vue'
import { pageOf, pagedList, type PagedList, type PageRequest } from '@/components/kolt-paging/paged-list'
import { asJson, background, type ApiCall } from '@/http/endpoints'
import type { MarketPage } from '@/http/groups/market'
import { hideLoading, showLoading, toast } from '@/shell/notices'
import { cityCodeOf, type CityHost } from '../city'
import { byDistance, calls, type MarketListKind, type MarketQuery, type SortOrder } from './kinds'
import { locateDevice, toLatLng } from '../device-location'

/** What the page around a list provides; read at each load. */
interface Host extends CityHost {
  /** The search text. */
  matchText?: string
}

export interface MarketList extends MarketListKind {
  queryParams: MarketQuery
  list: PagedList<{ id: string }>
  /** If `field` or `order` is missing, the server's own order applies. */
  changeSort(sort: Partial<SortOrder>): Promise<void>
  /** An empty id: all categories. */
  changeSubCategory(id: string): void
  /** Resets the sort order and the filter, and reloads. */
  resetAndReload(): void
  /** Its tab was tapped. If the list is already shown, its order and filter stay. */
  choose(isShown: boolean): void
}

export async function loadMarketPage(
  host: Host,
  { key }: MarketListKind,
  query: MarketQuery,
  { num, size }: PageRequest,
  options = background,
) {
  const call = host.$d.api.market[calls[key]] as ApiCall<MarketPage<{ id: string }>>
  const cityCode = await cityCodeOf(host)
  return call({ ...bodyOf(host, query), pageNum: num, pageSize: size, cityCode }, [], options, asJson)
}

/** A market list with its query. Create one for each tab, so that each keeps its rows. */
export function marketList(host: Host, kind: MarketListKind, auto = true): MarketList {
  const currentQuery = () => JSON.stringify([host.vmCity.code, bodyOf(host, market.queryParams)])
  let loadedQuery = ''
  const find = async (page: PageRequest) => {
    loadedQuery = currentQuery()
    return pageOf(await loadMarketPage(host, kind, market.queryParams, page))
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
      // Rows of the same query stay readable during the reload, also without a connection.
      void (list.num && !list.outdated && loadedQuery === currentQuery() ? list.reloadPages(3) : list.restart())
    },
    choose(isShown: boolean) {
      if (isShown) void market.list.reloadPages(3)
      else market.resetAndReload()
    },
  })
  return market
}

/** Locates the device to sort by distance. Returns whether its position was found. */
async function storeDevicePosition({ $d, vmCity }: Host): Promise<boolean> {
  showLoading('定位中')
  const device = await locateDevice().catch(() => undefined)
  hideLoading()
  if (device) $d.setStore('vmCity', { ...vmCity, ...toLatLng(device) })
  else toast('当前位置获取失败')
  return Boolean(device)
}

/** The query as the server expects it. */
export function bodyOf({ vmCity, matchText }: Pick<Host, 'vmCity' | 'matchText'>, query: MarketQuery) {
  const { sortOrder } = query
  const isByDistance = sortOrder?.field === byDistance
  return {
    ...query,
    ...(isByDistance && { sortOrder: { ...sortOrder, lat: vmCity.lat, lon: vmCity.lng } }),
    ...(matchText && { matchText }),
  }
}
