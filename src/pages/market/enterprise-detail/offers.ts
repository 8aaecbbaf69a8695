import { asJson, quiet } from '@/http/endpoints'
import { cityCodeOf, type InCity } from '@/components/market/city'
import { typeList, type MarketListKind } from '@/components/market/lists/kinds'

const [services, , , goods] = typeList as [MarketListKind, MarketListKind, MarketListKind, MarketListKind]

/** What an enterprise may have to show. */
const kinds: MarketListKind[] = [
  { ...services, name: '企业服务', icon: undefined },
  { name: '企业案例', key: 'case-list', type: 'case', defaultParams: {} },
  { ...goods, name: '配套产品', icon: undefined },
]

const totalOf = (count: PromiseSettledResult<{ total: number }>) => (count.status === 'fulfilled' ? count.value.total : 0)

/** The lists that hold something. What could not be counted is missing, and why is told by `failure`. */
export async function offersOf(page: InCity, enterpriseId: string) {
  const { serviceList, merchantCaseList, goodsList } = page.$d.api.market
  const city = cityCodeOf(page)
  const count = async (ask: typeof serviceList) => ask({ pageSize: 2, pageNum: 1, cityCode: await city, enterpriseId }, [], quiet, asJson)
  const counts = await Promise.allSettled([serviceList, merchantCaseList, goodsList].map(count))
  return {
    kinds: kinds.filter((_, i) => totalOf(counts[i]!) > 0),
    failure: counts.find(({ status }) => status === 'rejected') as PromiseRejectedResult | undefined,
  }
}
