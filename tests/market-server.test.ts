/*
 * Queries the sandbox's market server directly, without a browser, and checks that its sample data
 * hangs together. Each test goes through one helper that unwraps the response and turns an error
 * code into an exception, so the tests deal with plain data. The city code in the query decides
 * which offers come back.
 */
import { describe, expect, test } from 'vitest'
import type { MarketResponses } from '@/http/groups/market'
import { server } from '../sandbox'

/**
 * The first argument only selects the response type and is ignored at run time. A body makes the
 * request a POST, and without one it is a GET.
 */
async function request<K extends keyof MarketResponses>(_: K, path: string, body?: object): Promise<MarketResponses[K]> {
  const headers = { 'x-sandbox': 'market-server', 'content-type': 'application/json' }
  const response = await server.request(`/kolt_rest${path}`, body ? { method: 'POST', headers, body: JSON.stringify(body) } : { headers })
  const { code, msg, data } = (await response.json()) as { code: number; msg: string; data: MarketResponses[K] }
  if (code) throw new Error(msg)
  return data
}
const suzhou = '320500'
const hangzhou = '330100'

describe('the market of the sandbox', () => {
  test('a list returns every row once across its pages', async () => {
    const pages = await Promise.all(
      [1, 2, 3, 4].map((pageNum) => request('serviceList', '/market/service/page', { cityCode: suzhou, pageNum, pageSize: 20 })),
    )
    // The 45 rows fill two pages and a quarter of the third. A page past the end is empty rather
    // than an error.
    expect(pages.map(({ records }) => records.length)).toEqual([20, 20, 5, 0])
    // A row repeated on two pages would make the set smaller than the total.
    expect(new Set(pages.flatMap(({ records }) => records.map(({ id }) => id))).size).toBe(pages[0]!.total)
  })

  test('each city has its own offers', async () => {
    const [suzhouOffers, hangzhouOffers] = await Promise.all(
      [suzhou, hangzhou].map((cityCode) => request('goodsList', '/market/goods/page', { cityCode, pageSize: 100 })),
    )
    const ids = new Set(suzhouOffers!.records.map(({ id }) => id))
    // Without a minimum, the next check would also pass for a city with no offers.
    expect(hangzhouOffers!.records.length).toBeGreaterThan(3)
    expect(hangzhouOffers!.records.filter(({ id }) => ids.has(id))).toEqual([])
  })

  test('every category has services or goods', async () => {
    const tree = await request('indexSubCategoryList', `/market/index/subcategory?cityCode=${suzhou}`)
    // Main categories and their subcategories are checked alike, and one offer of any of the three
    // kinds is enough.
    for (const { categoryId } of tree.flatMap((category) => [category, ...category.secondSubcategoryList])) {
      const query = { cityCode: suzhou, subcategoryId: categoryId }
      const totals = await Promise.all([
        request('serviceList', '/market/service/page', query),
        request('goodsList', '/market/goods/page', query),
        request('expertServiceList', '/market/expert/service/page', query),
      ])
      expect(totals.some(({ total }) => total > 0)).toBe(true)
    }
  })

  test('sorting by distance returns the nearest enterprise first', async () => {
    const { records } = await request('enterpriseList', '/market/merchant/page', {
      cityCode: suzhou,
      sortOrder: { field: 'LAT_LON_POINT', order: 'ASC', lat: '31.3', lon: '120.6' },
    })
    const back = await request('enterpriseList', '/market/merchant/page', {
      cityCode: suzhou,
      sortOrder: { field: 'LAT_LON_POINT', order: 'DESC', lat: '31.3', lon: '120.6' },
    })
    // The nearest enterprise must be first in one direction and last in the other. This needs all
    // enterprises on one page, since no page size is sent.
    expect(records[0]!.id).toBe(back.records.at(-1)!.id)
  })
})
