/*
 * Checks the factory map in two layers. The tests at the top call the functions behind the map
 * directly, with plain objects for factories, tabs and positions; the later ones drive the whole
 * page in a browser through `openPhone`. These share `openMap`, which replaces the response for
 * the region before the page opens, and `openMapToSearch`, which also reads the name of a loaded
 * factory as a search text. Where timing matters, they delay, hold or replace a response and wait
 * for a visible sign of the new state before they count elements or compare positions.
 */
import { expect, test } from 'vitest'
import type { ServiceEnterprise } from '@/http/groups/trading'
import { viewOf, type ViewInput } from '@/pages/trading/custom-index/map/map-view'
import { applySelection, listTabs, mapTabs, queryOf, tabOf, titleOf } from '@/pages/trading/custom-index/map/tabs'
import { openPhone } from './phone'
import { holdRequests } from './steps'

/**
 * The cast hides from the type checker that all fields except the coordinates are absent. A test
 * that needs a name or an id would read undefined here.
 */
const factoryAt = (lng: number) => ({ lat: 31, lng }) as ServiceEnterprise
const [near, far] = [factoryAt(120), factoryAt(121)]
const userLocation = { lat: 30, lng: 120 }
const region = { lat: 32, lng: 118 }

// A row holds a title, the input that differs from the defaults in the test body, and the expected
// view: either `places` with the `largest` zoom, or a centre `at` with a fixed `zoom`. For
// example, distance '10' with two results gives both places and 12, while '50' without results
// gives the user's location and zoom 8.
test.each<[string, Partial<ViewInput>, object]>([
  [
    "the first load shows the factories in the user's city",
    { isFirst: true, rowsToFit: [near], distance: '5' },
    { places: [near], largest: 11 },
  ],
  ["the first load shows the user's city if it has no factories", { isFirst: true, rowsToFit: [], region }, { at: region, zoom: 11 }],
  ['a search within 10 km shows all results', { distance: '10' }, { places: [near, far], largest: 12 }],
  ['a search without a distance shows all results, with no limit to the zoom', {}, { places: [near, far], largest: undefined }],
  ['a search within 50 km without results shows the area around the user', { rows: [], distance: '50' }, { at: userLocation, zoom: 8 }],
  ['a search in a region without results shows the region', { rows: [], distance: '5', region }, { at: region, zoom: 11 }],
  ['a tap on a factory shows only this factory', { selected: far, distance: '5' }, { places: [far], largest: 11 }],
])('on the map, %s', (_, input, view) => {
  // The spread comes last so that a row can replace a default, such as `rows: []` for the two
  // factories. `toEqual` treats an undefined property like an absent one, so the row with
  // `largest: undefined` accepts a view without that property.
  expect(viewOf({ rows: [near, far], distance: '', userLocation, ...input })).toEqual(view)
})

test('on the map, a filter by region and a filter by distance replace each other', () => {
  const position = { latitude: 31.3, longitude: 120.6 }
  const tabs = mapTabs()
  // The tabs are identified by their position, so this test depends on the order of region,
  // distance, category and scale.
  const [area, distance, category, scale] = tabs as [(typeof tabs)[0], (typeof tabs)[0], (typeof tabs)[0], (typeof tabs)[0]]
  // The distance is selected before the region so that the later selection of a city has something
  // to clear.
  applySelection(tabs, distance, '10km')
  applySelection(tabs, scale, '中型企业')
  applySelection(tabs, category, { type: 'product', name: '车削', parentValue: ['k1'], data: [{ child: 'k11', parent: 'k1' }] })
  // Labels turn into values of the query: '10km' becomes the number 10 and '中型企业' becomes 3. For
  // the category, the child 'k11' is sent, not its parent 'k1'.
  expect(queryOf(tabs, false, '齿轮', position)).toMatchObject({
    type: 1,
    vagueSearch: '齿轮',
    lat: 31.3,
    lng: 120.6,
    sortList: [],
    region: '',
    distance: 10,
    serviceCategory: ['k11'],
    enterpriseScale: 3,
  })
  // Selecting the city puts the distance tab back to its plain title '距离', but leaves category and
  // scale alone.
  applySelection(tabs, area, { type: 'city', id: '320500', name: '苏州市', parentValue: '320000' })
  expect(tabs.map(titleOf)).toEqual(['苏州市', '距离', '车削', '中型企业'])
  // Even an empty distance counts as a selection: it takes the region back to '全国'.
  applySelection(tabs, distance, '')
  expect(titleOf(area)).toBe('全国')
})

test('the list of factories is sorted by distance, not filtered by it', () => {
  const position = { latitude: 31.3, longitude: 120.6 }
  const list = listTabs()
  tabOf(list, 'distance')!.selectValue = 'DESC'
  const query = queryOf(list, true, '', position)
  // The order of the array matters: grade is the first sort key, and distance only decides between
  // factories of equal grade.
  expect(query.sortList).toEqual([
    { property: 'grade', direction: 'ASC' },
    { property: 'distance', direction: 'DESC' },
  ])
  expect(query).not.toHaveProperty('distance')
})

const search = '/getServiceEnterpriseList'

async function openMap() {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3012, longitude: 120.6708 }, permissions: ['geolocation'] })
  // Some servers return the largest region first and omit the country.
  await phone.page.route('**/getById2Top**', (call) => call.fulfill({ json: { code: 0, msg: '', data: ['320000', '320500', '320505'] } }))
  // The route has to be registered before the page opens, because it only catches requests that
  // are made afterwards.
  await phone.open('/pages/trading/custom-index/index')
  return phone
}

test('the map shows the results of the latest search, even if an earlier response arrives later', async () => {
  const phone = await openMap()
  const { page, top } = phone
  await top.getByRole('button', { name: '苏州市' }).waitFor()
  // The first load has to be finished here. Otherwise its response could be the one that
  // `waitForResponse` catches below.
  await top.locator('.factory').first().waitFor()
  const field = top.getByPlaceholder('输入工厂名字进行搜索')
  const searchFor = async (name: string) => {
    await field.fill(name)
    await field.press('Enter')
  }
  await phone.control('fault', { path: search, delay: 1500 })
  // The wait starts before the search is sent and is awaited later, so a quick response can't be
  // missed.
  const lateResponse = page.waitForResponse((response) => response.url().includes(search))
  await searchFor('没有这一家')
  await searchFor('齿轮')
  await top.locator('.factory, .kolt-map-cluster').first().waitFor()
  await lateResponse
  // `waitForResponse` settles on the first match, which may belong to the second search. A pause
  // of 1600 ms is longer than the delay of 1500 ms, so the delayed response has had time to arrive
  // and do its damage.
  await page.waitForTimeout(1600)
  expect(await top.getByRole('status').count()).toBe(0)
  expect(await top.locator('.factory, .kolt-map-cluster').count()).toBeGreaterThan(0)

  // A successful response with `data: null` has to count as an empty result. `times: 1` lets the
  // searches after it reach the server again.
  await page.route(`**${search}*`, (call) => call.fulfill({ json: { code: 0, msg: '', data: null } }), { times: 1 })
  await searchFor('没有这一家')
  await top.getByRole('status').filter({ hasText: '没有找到工厂' }).waitFor()

  await phone.control('fault', { path: search, break: 'before' })
  await searchFor('模具')
  await top.getByRole('button', { name: '工厂没有加载成功，点击重试' }).click()
  await top.getByText('工厂没有加载成功').waitFor({ state: 'hidden' })
})

test('HTML in the name of a factory is shown as text', async () => {
  const phone = await openMap()
  const { page, top } = phone
  // If this were parsed as HTML, only '厂' would be left as text, and the search for the full name
  // at the end would time out.
  const name = '<img src=x onerror="document.title=1">厂'
  await page.route(`**${search}*`, async (route) => {
    // The real response is fetched and only its list is replaced, so the other fields of the
    // factory keep the form that the server gives them.
    const response = await route.fetch()
    const { data, ...envelope } = await response.json()
    await route.fulfill({ response, json: { ...envelope, data: { ...data, aaData: [{ ...data.aaData[0], enterpriseName: name }] } } })
  })
  await top.getByPlaceholder('输入工厂名字进行搜索').fill('苏州')
  await page.keyboard.press('Enter')
  await top.locator('.factory').getByText(name).waitFor()
})

async function openMapToSearch() {
  const phone = await openMap()
  // The name is read from the page, so the tests that search for it don't depend on particular
  // data.
  const name = await phone.top.locator('.factory .name').first().innerText()
  const searchFor = async (text: string) => {
    const field = phone.top.getByPlaceholder('输入工厂名字进行搜索')
    await field.fill(text)
    await field.press('Enter')
  }
  return { phone, top: phone.top, name, searchFor }
}

test('moving the map closes the card of the selected factory', async () => {
  const { phone, top, name, searchFor } = await openMapToSearch()
  const { page } = phone
  await searchFor(name)
  const factory = top.locator('.factory', { hasText: name })
  await factory.click()
  await top.locator('.factory.selected').waitFor()
  const card = top.locator('.shop-card')
  await card.waitFor()
  await page.mouse.move(200, 260)
  await page.mouse.down()
  // The intermediate steps produce several move events, so the gesture is a drag and not a tap.
  await page.mouse.move(240, 320, { steps: 5 })
  // Measured at the end of the drag but before the release, which is what closes the card.
  const boxBefore = await factory.boundingBox()
  await page.mouse.up()
  await card.waitFor({ state: 'detached' })
  expect(await top.locator('.factory.selected').count()).toBe(0)
  // With -1 digits, `toBeCloseTo` accepts a difference of less than 5 pixels, so the map must not
  // jump when the card closes.
  expect((await factory.boundingBox())!.y).toBeCloseTo(boxBefore!.y, -1)
})

test('tapping a pin selects its factory, even if the label of another factory covers the pin', async () => {
  const phone = await openMap()
  const { page, top } = phone
  await page.route(`**${search}*`, async (route) => {
    const response = await route.fetch()
    const { data, ...envelope } = await response.json()
    const places = { 甲: [31.3, 120.7], 乙: [31.2765, 120.7343] }
    // Each entry copies a real factory, so the response must contain at least two.
    const aaData = Object.entries(places).map(([name, [lat, lng]], i) => ({
      ...data.aaData[i],
      enterpriseName: `${name}精密机械有限公司`,
      lat,
      lng: String(lng),
    }))
    await route.fulfill({ response, json: { ...envelope, data: { ...data, aaData } } })
  })
  await top.getByPlaceholder('输入工厂名字进行搜索').press('Enter')
  // The second turn of 甲 checks its pin again while 乙 is the selected factory.
  for (const name of ['甲', '乙', '甲']) {
    const factory = top.locator('.factory', { hasText: name })
    const { x, y, width } = (await factory.locator('svg').first().boundingBox())!
    // A click at coordinates hits whatever lies on top there. A click on the locator would instead
    // wait until the pin itself is uncovered.
    await page.mouse.click(x + width / 2, y + 15)
    await top.locator('.factory.selected', { hasText: name }).waitFor()
  }
})

test("the list of factories waits for the phone's location", async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3012, longitude: 120.6708 }, permissions: ['geolocation'] })
  const { top } = phone
  await phone.control('fault', { path: '/bizs/run/getMapInstance', delay: 2500 })
  await phone.open('/pages/trading/custom-index/index')
  await top.getByRole('button', { name: '列表' }).click()
  await top.locator('.factory-card').first().waitFor()
  // Checked only once a card is there, since right after the tap the message could be absent
  // simply because it was too early.
  expect(await phone.page.getByText('未获取到您的定位信息').count()).toBe(0)
})

test("a search on the map closes the card of a factory that doesn't match", async () => {
  const { top, name, searchFor } = await openMapToSearch()
  await top.locator('.factory').first().click()
  await top.locator('.shop-card').waitFor()
  await searchFor(name)
  await top.locator('.factory:not(.selected)').first().waitFor()
  // The tapped factory is also the source of `name`, so it matches this search and its card stays.
  // The next search text doesn't match it.
  expect(await top.locator('.shop-card').count()).toBe(1)
  await searchFor('杭')
  await top.locator('.shop-card').waitFor({ state: 'detached' })
})

test('a failed search on the map is repeated after a reconnect', async () => {
  const { phone, top, name, searchFor } = await openMapToSearch()
  await phone.page.context().setOffline(true)
  await searchFor(name)
  const failed = top.getByText('工厂没有加载成功，点击重试')
  await failed.waitFor()
  // Nothing is tapped after this: the page itself has to repeat the search.
  await phone.page.context().setOffline(false)
  await failed.waitFor({ state: 'detached' })
  await top.locator('.factory', { hasText: name }).waitFor()
})

test('a factory that the user selects during a search stays selected', async () => {
  const { phone, top, name, searchFor } = await openMapToSearch()
  await searchFor(name)
  await top.getByText('正在查找工厂').waitFor({ state: 'detached' })
  // Held only after the previous search has ended, so that the next request is the one that waits
  // while the user taps a factory from the old results.
  const release = await holdRequests(phone, '**/getServiceEnterpriseList**')
  await searchFor('')
  await top.locator('.factory').first().click()
  await top.locator('.shop-card').waitFor()
  release()
  // Once this message is gone, the new results have been handled, and the count below can show
  // whether they cleared the selection.
  await top.getByText('正在查找工厂').waitFor({ state: 'detached' })
  expect(await top.locator('.factory.selected').count()).toBe(1)
})

test('if the first factories load late, the filters that the user has selected and the current map position stay unchanged', async () => {
  const phone = await openPhone({ as: '李敏', geolocation: { latitude: 31.3012, longitude: 120.6708 }, permissions: ['geolocation'] })
  const { page, top } = phone
  const releaseRegion = await holdRequests(phone, '**/getById2Top**')
  await phone.open('/pages/trading/custom-index/index')
  await top.getByRole('button', { name: '企业规模' }).click()
  await top.getByRole('button', { name: '特大企业' }).click()
  await top.getByRole('button', { name: '生产工艺' }).click()
  await top.getByRole('button', { name: '车削' }).click()
  releaseRegion()
  await top.getByRole('button', { name: '苏州市' }).waitFor()
  const releaseFactories = await holdRequests(phone, '**/getServiceEnterpriseList**')
  await top.getByRole('button', { name: '确认' }).click()
  for (const name of ['苏州市', '车削 1', '特大企业']) await top.getByRole('button', { name }).waitFor()

  const ownPosition = top.locator('.own-place')
  await page.mouse.move(200, 260)
  await page.mouse.down()
  await page.mouse.move(260, 420, { steps: 5 })
  await page.mouse.up()
  // The box of the user's own place stands for the position of the map. It is taken after the drag
  // and before the factories arrive, so any later move or zoom would change it.
  const boxBefore = await ownPosition.boundingBox()
  releaseFactories()
  await top.getByText('正在查找工厂').waitFor({ state: 'detached' })
  await top.locator('.factory, .kolt-map-cluster').first().waitFor()
  expect(await ownPosition.boundingBox()).toEqual(boxBefore)
})
