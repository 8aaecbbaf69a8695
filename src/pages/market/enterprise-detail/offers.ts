import { asJson, quiet } from '@/http/endpoints'
import { typeList, type MarketListKind } from '../components/lists/kinds'

const [services, , , goods] = typeList as [MarketListKind, MarketListKind, MarketListKind, MarketListKind]

/** What an enterprise may have to show. */
const kinds: MarketListKind[] = [
  { ...services, name: '企业服务', icon: undefined },
  { name: '企业案例', key: 'case-list', type: 'case', defaultParams: {} },
  { ...goods, name: '配套产品', icon: undefined },
]

const totalOf = (count: PromiseSettledResult<{ total: number }>) => (count.status === 'fulfilled' ? count.value.total : 0)

/** The lists that hold something. What could not be counted is missing, and why is told by `failure`. */
export async function offersOf({ $d }: { $d: HelperObject }, enterpriseId: string, cityCode: string) {
  const { serviceList, merchantCaseList, goodsList } = $d.api.market
  const query = { pageSize: 2, pageNum: 1, cityCode, enterpriseId }
  const counts = await Promise.allSettled([serviceList, merchantCaseList, goodsList].map((ask) => ask(query, [], quiet, asJson)))
  return {
    kinds: kinds.filter((_, i) => totalOf(counts[i]!) > 0),
    failure: counts.find(({ status }) => status === 'rejected') as PromiseRejectedResult | undefined,
  }
}
