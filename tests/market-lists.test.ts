/*
 * Covers the lists of the market: the requests they send, sorting, categories, search, paging and
 * what remains after leaving them. Pure functions are tested first with small tables, then the
 * same areas are used through a page from `openPhone`. Several page tests replace server responses
 * with generated rows, so that row numbers show which page was loaded. Others hold or abort
 * requests to force an order of events that would be rare in practice. Where a request itself is
 * checked, waiting for it starts before the action that sends it.
 */
import type { Route } from 'playwright-core'
import { expect, test } from 'vitest'
import type { MarketCategory, MarketHits } from '@/http/groups/market'
import { categoryPathOf } from '@/components/market/filters/categories'
import { bodyOf } from '@/components/market/lists/market-list'
import { addToHistory } from '@/components/market/search/remembered'
import { nextOrder, type Order } from '@/components/market/sort/sort-steps'
import { groupHits } from '@/pages/market/index/search-groups'
import { openPhone } from './phone'
import { holdRequests } from './steps'

const market = '#/pages/market/index/index'
const vmCity = { code: '320500', lat: '31.3', lng: '120.6' }
const byDistance = { sortOrder: { field: 'LAT_LON_POINT', order: 'ASC' } } as const

// The city never enters the body as such. Its coordinates are added for sorting by distance, and
// `lng` is then sent as `lon`. An empty keyword is left out, not sent as an empty string.
test.each([
  ['no empty keyword', { vmCity, matchText: '' }, { categoryId: 'c1' }, { categoryId: 'c1' }],
  ['a keyword', { vmCity, matchText: '电机' }, {}, { matchText: '电机' }],
  ['the location if sorted by distance', { vmCity }, byDistance, { sortOrder: { ...byDistance.sortOrder, lat: '31.3', lon: '120.6' } }],
])('the request of a list contains %s', (_, host, query, body) => {
  expect(bodyOf(host, query)).toEqual(body)
})

test('a sort button switches between ascending, descending and no order, or only between one order and no order', () => {
  // Each tap starts from the result of the previous one, and the first starts from no order. With
  // `sortIcon` this gives ASC, DESC and none; with a fixed DESC it gives DESC, none and DESC.
  const taps = (button: object) =>
    [1, 2, 3].reduce<Order[]>((all) => [...all, nextOrder({ key: '', name: '', ...button }, all.at(-1) ?? '')], [])
  expect([taps({ sortIcon: true }), taps({ activeVal: 'DESC' })]).toEqual([
    ['ASC', 'DESC', ''],
    ['DESC', '', 'DESC'],
  ])
})

test('addToHistory keeps the last six entries, and an entry that is already in the list keeps its position', () => {
  const texts = ['1', '2', '3', '4', '5', '6', '7'].reduce((all, one) => addToHistory(all, one), [] as string[])
  // New entries go to the front, so the seventh pushes out '1', the oldest.
  expect(texts).toEqual(['7', '6', '5', '4', '3', '2'])
  // '4' is already in fourth place and isn't moved to the front.
  expect(addToHistory(texts, '4')).toEqual(texts)
  const cities = [{ code: '320500' }]
  // Objects with equal content are still different values, so a third argument decides what counts
  // as the same entry. `toBe` also requires that the very same array is returned if nothing is
  // added.
  expect(addToHistory(cities, { code: '320500' }, ({ code }) => code === '320500')).toBe(cities)
})

test('categoryPathOf finds a category by its id on either of the two levels', () => {
  const category = (categoryId: string, ...second: MarketCategory[]) =>
    ({ categoryId, categoryName: categoryId, categoryIcon: '', secondSubcategoryList: second }) satisfies MarketCategory
  const tree = [category('a', category('a1')), category('b', category('b1'), category('b2'))]
  const findPath = (id: string) => Object.values(categoryPathOf(tree, id)).map(({ categoryId }) => categoryId)
  // A category of the first level fills both levels of the path with itself, so 'b' gives b and b.
  // An unknown or empty id gives a path without entries.
  expect([findPath('b2'), findPath('b'), findPath('c'), findPath('')]).toEqual([['b', 'b2'], ['b', 'b'], [], []])
})

test('a search shows two results of each kind and whether there are more', () => {
  const hits = (count: number) => Array.from({ length: count }, (_, i) => ({ id: `${i}` }))
  const response = { goods: hits(3), expert: [], enterpriseCase: hits(2), document: [{ type: 'policy', resourceVoList: hits(1) }] }
  const types = ['policy', 'news'].map((type) => ({ type, name: type, showName: type }))
  const groups = groupHits(response as unknown as MarketHits, types)
  // Three goods are cut to two and reported as having more, whereas exactly two cases are
  // complete. Experts and news have no hits and get no group at all.
  expect(groups.map(({ key, type, list, hasMore }) => [key, type, list.length, hasMore])).toEqual([
    ['goods-list', 'goods', 2, true],
    ['case-list', 'case', 2, false],
    ['information-list', 'policy', 1, false],
  ])
})

test('a category filters the list after a confirmation, and an unconfirmed selection is discarded', async () => {
  const { page, top } = await openPhone({ path: market })
  const otherOffer = top.getByText('量具上门校准')
  await otherOffer.waitFor()
  // Names match as substrings by default, so without `exact` a longer label that contains this
  // text would match too.
  const category = top.getByRole('button', { name: '财税服务', exact: true })
  const choice = top.getByRole('button', { name: '代理记账', exact: true })
  await category.click()
  await choice.click()
  // Going back closes the open filter and leaves the market page in place, with the selection
  // unconfirmed.
  await page.goBack()
  await choice.waitFor({ state: 'detached' })
  await category.click()
  expect(await choice.getAttribute('aria-pressed')).toBe('false')
  await choice.click()
  await top.getByRole('button', { name: '确定' }).click()
  // The other offer was visible before, so its disappearance shows that the filter was really
  // applied.
  await otherOffer.waitFor({ state: 'detached' })
  await top.getByText('一般纳税人代理记账').waitFor()
})

test('sorting by distance asks for the location again if it is unknown', async () => {
  const { page, top } = await openPhone({ path: market })
  await top.getByRole('tab', { name: '找企业' }).click()
  await top.getByText('苏州迅修设备服务有限公司').first().waitFor()
  const sortByDistance = async () => {
    await top.getByRole('button', { name: '排序' }).click()
    await top.getByRole('option', { name: '距离最近' }).click()
  }
  // The message from the start has to be gone first, or the wait after sorting could be satisfied
  // by the old one.
  await page.getByText('当前位置获取失败').waitFor({ state: 'detached' })
  await sortByDistance()
  await page.getByText('当前位置获取失败').waitFor()
  // The permission is granted after the first attempt failed, so the second tap succeeds only if
  // the app asks for the location again.
  await page.context().grantPermissions(['geolocation'])
  await page.context().setGeolocation({ latitude: 31.3, longitude: 120.58 })
  const requestSent = page.waitForRequest('**/market/merchant/page*')
  await sortByDistance()
  // The pattern fixes the whole degrees and six decimals, not the exact digits, so small
  // differences in the position don't matter.
  expect((await requestSent).postDataJSON()).toMatchObject({
    sortOrder: { field: 'LAT_LON_POINT', lat: expect.stringMatching(/^31\.\d{6}$/), lon: expect.stringMatching(/^120\.\d{6}$/) },
  })
  // Tapping the current tab only reloads it; the sort order stays until the user switches tabs.
  const secondRequest = page.waitForRequest('**/market/merchant/page*')
  await top.getByRole('tab', { name: '找企业' }).click()
  expect((await secondRequest).postDataJSON()).toMatchObject({ sortOrder: { field: 'LAT_LON_POINT' } })
})

test('after a change of the filter, a late response for the previous one is ignored', async () => {
  const phone = await openPhone({ path: market })
  const { top } = phone
  await top.getByRole('button', { name: '企业服务' }).click()
  await top.getByRole('tab', { name: '财税服务' }).click()
  // The held request is the one for 代理记账. The request for 全部 follows and is answered first, so the
  // release delivers an outdated list.
  const release = await holdRequests(phone, '**/market/service/page*', { times: 1 })
  await top.getByRole('button', { name: '代理记账', exact: true }).click()
  await top.getByRole('button', { name: '全部', exact: true }).click()
  const ofOtherChip = top.getByText('制造业税务健康检查')
  await ofOtherChip.waitFor()
  release()
  await phone.page.waitForTimeout(1000)
  // This offer belongs to 全部 but not to 代理记账, so it would vanish if the late response replaced the
  // list.
  expect(await ofOtherChip.count()).toBe(1)
  expect(await top.getByText('合同', { exact: false }).count()).toBe(0)
})

test('the news page shows an error if the kinds of news fail to load', async () => {
  const phone = await openPhone({ path: market })
  const { page, top } = phone
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  await button('企业服务').waitFor()
  const kinds = '**/market/index/resource/type/list*'
  await page.route(kinds, (call) => call.abort())
  // After the restart the page can't rely on kinds it loaded before the route was set.
  await phone.restart()
  await button('政策申报').click()
  await top.getByText('没有加载成功').waitFor()
  await page.unroute(kinds)
  await button('重新加载').click()
  await top.getByText('最新').waitFor()
})

test('categories that failed to load appear when the list is next loaded', async () => {
  const phone = await openPhone({ path: market })
  const { page, top } = phone
  const button = (name: string) => top.getByRole('button', { name, exact: true })
  const categories = '**/market/index/subcategory*'
  await page.route(categories, (call) => call.abort())
  await button('企业服务').click()
  await button('发送咨询信息').waitFor()
  // The offers must load even though the categories are missing.
  await top.locator('.market-card').first().waitFor()
  await page.unroute(categories)
  // A new sort order makes the list load again, and the missing categories are expected to come
  // with it.
  await button('排序').click()
  await page.getByText('评分从高到低').click()
  await top.getByRole('tab', { name: '财税服务' }).waitFor()
})

test('a search covers all lists, 查看更多 shows the results of one list, and a tap on a result opens it', async () => {
  const phone = await openPhone({ path: market })
  const { page, top } = phone
  await top.getByRole('button', { name: '搜索', exact: true }).click()
  const field = top.getByPlaceholder('请输入搜索内容')
  // The first search fails on purpose, so the results have to come from the reload button.
  await phone.control('fault', { path: '/market/match/detail', break: 'before' })
  await field.fill('检测。')
  await page.keyboard.press('Enter')
  await top.getByRole('button', { name: '重新加载' }).click()
  const groups = top.getByRole('button', { name: '查看更多' })
  await groups.first().click()
  // The buttons belong to the grouped view, so none are left once a single list is shown.
  await expect.poll(() => groups.count()).toBe(0)
  const hits = top.locator('.market-card')
  // A group shows at most two results, so more than two prove that this is the full list.
  await expect.poll(() => hits.count()).toBeGreaterThan(2)
  const name = await hits.first().locator('strong').innerText()
  await hits.first().click()
  await top.getByRole('button', { name: '立即购买' }).waitFor()
  await top.getByText(name).first().waitFor()
  await page.goBack()
  await top.getByRole('button', { name: '取消' }).click()
  await top.getByRole('button', { name: '取消' }).click()
  await top.getByRole('button', { name: '搜索', exact: true }).click()
  // The search was entered with a full stop at the end, but the remembered keyword comes without
  // it.
  await top.getByRole('button', { name: '检测', exact: true }).waitFor()
})

test('the next page of a list uses the applied search text, not the changed input', async () => {
  const { page, top } = await openPhone({ path: market })
  const searchedTexts = new Set<string>()
  await top.getByRole('button', { name: '企业服务' }).click()
  await top.getByRole('button', { name: '输入关键字搜索' }).click()
  // The response is built here, so the list surely has a second page: 20 rows of 40. Row numbers
  // run on across pages, so page 2 starts with (2 - 1) * 20 + 0 + 1 = 21.
  await page.route('**/market/service/page*', async (call) => {
    const { matchText, pageNum } = call.request().postDataJSON()
    searchedTexts.add(matchText)
    const records = Array.from({ length: 20 }, (_, i) => ({ id: `${pageNum}-${i}`, name: `第${(pageNum - 1) * 20 + i + 1}项` }))
    await call.fulfill({ json: { code: 0, msg: '', data: { records, total: 40 } } })
  })
  const field = top.getByPlaceholder('请输入搜索内容')
  await field.fill('检测')
  await page.keyboard.press('Enter')
  await top.getByText('第1项').waitFor()
  // The new text is typed but not submitted, so it must not reach the request for the next page.
  await field.fill('校准')
  const scrollToEnd = () => top.locator('.page-scroll').evaluate((page) => page.scrollTo(0, 9999))
  // The end of the list can move while rows are added, so scrolling is repeated on every poll.
  // 9999 is simply beyond the end, and the browser stops at the last position.
  await expect.poll(() => scrollToEnd().then(() => top.getByText('第21项').count())).toBe(1)
  // Two pages were requested, yet the set holds a single text. The unsubmitted input would have
  // added a second one.
  expect([...searchedTexts]).toEqual(['检测'])
  // Clearing the field offers earlier keywords.
  await field.fill('')
  await top.getByRole('button', { name: '检测' }).waitFor()
})

test('each tab of the news page keeps its rows and scroll position when the user switches between tabs', async () => {
  const { page, top } = await openPhone({ path: market })
  let requestCount = 0
  await page.route('**/market/resource/page*', async (call) => {
    requestCount++
    const { pageNum } = call.request().postDataJSON()
    const records = Array.from({ length: 20 }, (_, i) => ({ id: `${pageNum}-${i}`, title: `第${(pageNum - 1) * 20 + i + 1}条` }))
    await call.fulfill({ json: { code: 0, msg: '', data: { records, total: 60 } } })
  })
  await top.getByRole('button', { name: '政策', exact: true }).click()
  // The offset is passed as an argument because the function runs in the page, where variables of
  // the test don't exist.
  const scrollTo = (offset: number) => top.locator('.page-scroll').evaluate((page, y) => page.scrollTo(0, y), offset)
  await top.getByText('第1条').waitFor()
  // The first rows are rendered a few at a time.
  await expect.poll(() => scrollTo(9999).then(() => top.getByText('第21条').count())).toBe(1)
  // Row 25 is on the second page, so keeping it also means keeping rows that were loaded by
  // scrolling.
  await scrollTo(2500)
  const row = top.getByText('第25条')
  await row.waitFor()
  const boxBefore = await row.boundingBox()
  const before = requestCount
  await top.getByRole('tab', { name: '企业案例' }).click()
  await top.getByText('案例类目').first().waitFor()
  await top.getByRole('tab', { name: '政策' }).click()
  await row.waitFor()
  // With zero digits the positions may differ by less than half a pixel.
  expect((await row.boundingBox())!.y).toBeCloseTo(boxBefore!.y, 0)
  // The rows must come from memory; loading them again would raise the count.
  expect(requestCount).toBe(before)
})

test('returning from an offer restores the scroll position of the list', async () => {
  const { page, top } = await openPhone({ path: market })
  const scroller = top.locator('.page-scroll')
  const offer = top.getByText('叉车月度保养')
  await offer.waitFor()
  const rows = top.locator('.rows .row')
  // With fewer rows the list might be too short to scroll to 900.
  await expect.poll(() => rows.count()).toBe(20)
  await scroller.evaluate((element) => element.scrollTo(0, 900))
  await offer.click()
  await top.getByText('立即购买').waitFor()
  // Rows outside the viewport are removed a few at a time.
  await page.waitForTimeout(800)
  await page.goBack()
  await offer.waitFor()
  // The offer can be visible at other positions too, so the exact offset is compared.
  expect(await scroller.evaluate((element) => element.scrollTop)).toBe(900)
})

test('loaded lists can be read offline, and missing pictures load when the connection is back', async () => {
  const { page, top } = await openPhone({ path: market })
  const service = top.getByText('量具上门校准')
  const openTab = (name: string) => top.getByRole('tab', { name }).click()
  const picture = top.locator('.market-card').first().locator('img')
  await service.waitFor()
  const files = '**/market/file/**'
  await page.route(files, (call) => call.abort())
  await openTab('找专家')
  await top.getByText('许慧中').waitFor()
  // A picture that fails to load is taken out of its card, so its absence shows that the failure
  // was processed.
  await picture.waitFor({ state: 'detached' })
  await page.unroute(files)
  await page.context().setOffline(true)
  await openTab('找服务')
  // The phone is offline here, so these rows can't come from a new request.
  await service.waitFor()
  // Pictures requested while offline fail only after the connection is back.
  const heldRequests: Route[] = []
  let isOnline = false
  // While `isOnline` is false, calls are stored unanswered, which leaves the pictures pending.
  // Later calls pass through to the server.
  await page.route(files, (call) => (isOnline ? call.fallback() : void heldRequests.push(call)))
  const requestSent = page.waitForRequest(files)
  await openTab('找专家')
  await requestSent
  // The flag is set before the connection returns, so requests made from then on aren't held as
  // well.
  isOnline = true
  await page.context().setOffline(false)
  for (const call of heldRequests) await call.abort()
  // `naturalWidth` is 0 until an image has loaded, so a positive width proves more than the
  // presence of the element.
  await expect.poll(() => picture.evaluate((img: HTMLImageElement) => img.naturalWidth)).toBeGreaterThan(0)
})
