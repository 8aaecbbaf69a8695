/*
 * Checks how the app finds, limits, shows and saves places and routes. The first tests call the
 * functions directly and replace the global `fetch` where a function needs the map service. The
 * later ones open forms and maps on a simulated phone; `inSuzhou` gives it a position and the
 * permission to read it, and without that, locating fails. Many of them hold, replace or fail
 * responses of the map service and act in the meantime, to see which place wins. Such a route or
 * hold has to be set up before the step that sends the request.
 */
import type { Locator } from 'playwright-core'
import { expect, test, vi } from 'vitest'
import { navigationAddress } from '@/utils/navigation'
import { formatDistance, formatIcon, formatTime, planRoutes } from '@/components/kolt-form/mini-map/routes'
import { modeOf } from '@/pages/enterprise/map-pickup/modes'
import { cityAt, getDistance, PoiList, type Poi } from '@/utils/map-service'
import { judgeRangeByAdcode, locationPrompt } from '@/utils/map.utils'
import { readSavedInput } from './native-phone'
import { openPhone, type Phone } from './phone'
import { button, openModelAndWait, holdRequests, openRecord, pause, waitForMessage } from './steps'

// The zeros at the end of a range widen it: 100000 covers the whole country, 320000 what starts
// with 32, and 320500 what starts with 3205. A range that names a district still covers its whole
// city, so 320583 lies within 320505. An empty area code is outside even the widest range.
test.each([
  ['320583', '100000', true],
  ['320583', '320000', true],
  [320583, 320500, true],
  ['320583', '320505', true],
  ['320583', '320100', false],
  ['330200', '320000', false],
  ['', '100000', false],
])('for the area code "%s" and the range "%s", judgeRangeByAdcode returns %s', (area, range, isInside) => {
  expect(judgeRangeByAdcode(area, range)).toBe(isInside)
})

test("if the phone's settings prevent locating it, the message names the problem, and on Android offers to open these settings", () => {
  // This text mentions both the disabled service and the permission; the disabled service must
  // win, as it leads to other settings.
  expect(locationPrompt('定位服务没有开启，权限验证失败', 'android')).toMatchObject({ title: '定位服务已关闭', settings: 'location' })
  expect(locationPrompt('获取定位权限失败', 'android')).toMatchObject({ title: '获取定位权限失败', settings: 'app' })
  expect(locationPrompt('获取定位权限失败', 'ios')?.settings).toBeUndefined()
  // A timeout has nothing to do with the settings, so there is no prompt for it.
  expect(locationPrompt('request:fail timeout', 'android')).toBeUndefined()
})

// With a place and the right to edit, a locked 当前位置 gives `onlyShow` and `isAround`, and an
// unlocked one gives `needsConfirmation` instead. Without a place, the locked 当前位置 isn't limited
// to showing, or the user could never supply one. Without the right to edit, only `onlyShow`
// remains.
test.each([
  // has a place, may edit, kind, locked → onlyShow, canEdit, isAround, needsConfirmation
  [true, true, '当前位置', '是', true, true, true, false],
  [true, true, '当前位置', '否', false, true, false, true],
  [true, true, '无', '否', false, true, false, false],
  [true, true, '指定位置', '是', true, false, false, false],
  [false, true, '当前位置', '是', false, true, false, false],
  [false, true, '指定位置', '是', true, false, false, false],
  [true, false, '当前位置', '否', true, false, false, false],
])(
  'with a place: %s, editable: %s, default %s, locked %s, modeOf returns onlyShow %s, canEdit %s, isAround %s, needsConfirmation %s',
  (place, edit, defaultv, locked, onlyShow, canEdit, isAround, needsConfirmation) => {
    expect(modeOf(place, edit, { defaultv, locked })).toEqual({ onlyShow, canEdit, isAround, needsConfirmation })
  },
)

test('the navigation to a place starts in an installed map app', () => {
  const place = { lat: 31.3, lng: 120.6, name: '', address: '' }
  // The second argument selects iOS, the third says which apps are installed. `amap` wins if both
  // are. With neither, iOS still gets an address, but Android gets an empty string.
  // `coord_type=gcj02` matters, because the other app would otherwise read the numbers in its own
  // coordinate system and show a shifted place.
  expect(navigationAddress(place, false, { amap: true, baidu: true })).toMatch(/^androidamap:\/\/navi\?.*lat=31.3&lon=120.6&dev=0$/)
  expect(navigationAddress(place, true, { amap: false, baidu: true })).toMatch(/^baidumap:.*location=31.3,120.6&coord_type=gcj02&src=ios\./)
  expect(navigationAddress(place, true, { amap: false, baidu: false })).toContain('daddr=31.3,120.6&dirflg=d')
  expect(navigationAddress(place, false, { amap: false, baidu: false })).toBe('')
})

// The service sends an empty array instead of a name where no city level exists. 仙桃 lies directly
// below its province, so its district is the city; 重庆 is a province and a city in one, so the
// province is used.
test.each([
  ['昆山', { adcode: '320583', province: '江苏省', city: '苏州市', district: '昆山市' }, '苏州市'],
  ['仙桃', { adcode: '429004', province: '湖北省', city: [], district: '仙桃市' }, '仙桃市'],
  ['重庆', { adcode: '500103', province: '重庆市', city: [], district: '渝中区' }, '重庆市'],
])('the city at a position in %s is found', async (_, addressComponent, city) => {
  vi.stubGlobal('fetch', async () => Response.json({ status: '1', regeocode: { addressComponent } }))
  expect(await cityAt({ latitude: 30, longitude: 113 }, 'key')).toBe(city)
  vi.unstubAllGlobals()
})

test('routes have readable lengths, durations and turns', () => {
  // Lengths and durations may be numbers or numeric strings. 1234 m is 1.234 km and is shown as
  // 1.2公里.
  expect([999, '1234'].map(formatDistance)).toEqual(['999米', '1.2公里'])
  // Seconds are rounded to minutes before the hours are split off: 3599 s are 60 minutes and thus
  // 1小时 0分钟, not 60分钟. 29 s round down to 0.
  expect([29, 3599, '5400'].map(formatTime)).toEqual(['0分钟', '1小时 0分钟', '1小时 30分钟'])
  expect(['靠右', '左转调头', ''].map(formatIcon)).toEqual(['arrow-right-fill', 'arrow-left-circle-fill', 'arrow-up-circle-fill'])
  const here = { lat: 31.3, lng: 120.6 }
  expect(getDistance(here, here)).toBe(0)
  // A hundredth of a degree of latitude is about 1.1 km. The precision of -1 accepts a difference
  // of less than 5 m.
  expect(getDistance(here, { lat: 31.31, lng: 120.6 })).toBeCloseTo(1109, -1)
})

test('a list of places loads up to its end, and retries a failed page', async () => {
  const page = (count: number) => Array.from({ length: count }, (): Poi => ({ name: '', fullAddress: '', location: '' }))
  // Pages 1 and 2 have 20 places and page 3 has 5, which together reach the count of 45.
  const load = vi.fn(async (number: number) => ({ pois: page(number === 3 ? 5 : 20), count: 45 }))
  const list = new PoiList(load)
  await list.next()
  // Affects only the next call, the one for page 2. `next` doesn't throw then, but reports the
  // failure in `state`.
  load.mockRejectedValueOnce(new Error())
  await list.next()
  expect(list.state).toBe('failed')
  await list.next()
  await list.next()
  await list.next()
  // Five calls of `next` send four requests: page 2 is requested again after its failure, and the
  // last call sends nothing because all 45 places are there.
  expect(load.mock.calls.flat()).toEqual([1, 2, 2, 3])
  expect([list.state, list.pois.length]).toEqual(['end', 45])
})

test('routes are requested one after the other and sorted by length, and a failed request omits only one route', async () => {
  // The nth request gets the nth distance: 甲 9000, 乙 a failure, 丙 10 and 丁 9000.
  const distances = ['9000', undefined, '10', '9000']
  const requestedUrls: string[] = []
  vi.stubGlobal('fetch', async (url: string) => {
    requestedUrls.push(url)
    const distance = distances[requestedUrls.length - 1]
    if (!distance) throw new Error('lost')
    return Response.json({ route: { origin: '', destination: '', paths: [{ distance, steps: [] }] } })
  })
  const [start, ...ends] = ['起', '甲', '乙', '丙', '丁'].map((name) => ({ name, address: '', lat: 31, lng: 120 }))
  const failed = vi.fn()
  const routes = await planRoutes(start!, ends, 'key', () => true, failed)
  // 丙 comes first with 10. 甲 and 丁 are equally long and keep the order in which they were
  // requested.
  expect(routes.map(({ endMarkerName }) => endMarkerName)).toEqual(['丙', '甲', '丁'])
  expect(failed).toHaveBeenCalledOnce()
  // The callback returns false here, which stops the planning before its first request: the total
  // below is still 4.
  expect(await planRoutes(start!, ends, 'key', () => false, failed)).toEqual([])
  expect(requestedUrls).toHaveLength(4)
  vi.unstubAllGlobals()
})

const inSuzhou = { geolocation: { latitude: 31.3, longitude: 120.63 }, permissions: ['geolocation'] }
/**
 * Without a `dataId` the key is left out altogether, since spreading `undefined` adds nothing.
 */
const openShowcaseForm = (phone: Phone, functionId: string, dataId?: string) =>
  phone.open('/pages/enterprise/form-page/index', { bizId: 'showcase', functionId, ...(dataId && { dataId }) })
const placeOf = (phone: Phone, text: string) => phone.top.locator('.b-map-pickup').getByText(text)

/**
 * Drags vertically at x = 200, starting at `from`, so the map or marker has to lie under that
 * point. A negative distance moves upwards. The five steps give the page intermediate moves, as a
 * real drag does.
 */
async function drag(phone: Phone, distance: number, from = 500) {
  await phone.page.mouse.move(200, from)
  await phone.page.mouse.down()
  await phone.page.mouse.move(200, from + distance, { steps: 5 })
  await phone.page.mouse.up()
}

test('the map for a patrol accepts only places in the configured region', async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  await openShowcaseForm(phone, 'patrol-create')
  await button(phone, '在此打卡').waitFor()
  const initialAddress = await phone.top.locator('.bubble').innerText()
  await drag(phone, -120)
  // The address is loaded after the drag, so the test waits until the text changes before it
  // remembers the new one.
  await expect.poll(() => phone.top.locator('.bubble').innerText()).not.toBe(initialAddress)
  const chosen = await phone.top.locator('.bubble').innerText()
  // Added only now, so that the first drag gets a real address in the region. From here on, each
  // lookup returns 杭州, whose code 330100 lies outside it.
  await phone.page.route('**/geocode/regeo*', (route) =>
    route.fulfill({ json: { status: '1', regeocode: { formatted_address: '杭州', addressComponent: { adcode: '330100' } } } }),
  )
  await drag(phone, -120)
  await phone.top.getByText('当前位置不在苏州市内,请重新选择地址').waitFor()
  await button(phone, '确认').click()
  await pause(phone)
  // The refused place was not taken over, so this confirms the one chosen before it.
  await button(phone, '在此打卡').click()
  await placeOf(phone, chosen.trim()).waitFor()
  // A location outside the region doesn't replace the place.
  await button(phone, '定位').click()
  // The replaced lookup still applies, so the phone's own position counts as outside the region
  // too.
  await phone.page.getByText('您的位置不在地图当前设置的范围内！').waitFor()
  await placeOf(phone, chosen.trim()).waitFor()
  await button(phone, '保存').click()
  await phone.page.getByText('数据保存成功').first().waitFor()
})

test('without the location permission, the user can search for a place', async () => {
  // No `inSuzhou` here: the browser refuses to give a position, and the app has to offer another
  // way.
  const phone = await openPhone({ as: '李敏' })
  await openShowcaseForm(phone, 'patrol-create')
  await phone.page.getByText('获取定位权限失败').waitFor()
  await phone.page.getByRole('button', { name: '取消', exact: true }).click()
  await phone.top.getByPlaceholder('搜索').fill('公园')
  await phone.top.locator('.tips').getByRole('button').first().click()
  await button(phone, '编辑地点').click()
  await phone.top.getByLabel('详细地址').fill('东门岗亭')
  await button(phone, '在此打卡').click()
  await placeOf(phone, '东门岗亭').waitFor()
  await pause(phone)
  await button(phone, '保存').click()
  await phone.page.getByText('数据保存成功').first().waitFor()
})

/** Opens a form whose map is limited to the current location. */
async function openLockedMap(phone: Phone) {
  // Changes the form design on its way to the app. The expression accepts quotes with or without
  // backslashes, because the design may be JSON inside a JSON string: `locked\":\"否` becomes
  // `locked\":\"是`, with the characters between them kept by `$1`.
  await phone.page.route(/delivery-create\/excuter/, async (route) => {
    const answer = await route.fetch()
    await route.fulfill({ response: answer, body: (await answer.text()).replaceAll(/locked([\\":]+)否/g, 'locked$1是') })
  })
  await openShowcaseForm(phone, 'delivery-create')
}

test('a field limited to the current location retries after a tap on 定位失败', async () => {
  const phone = await openPhone({ as: '李敏' })
  await openLockedMap(phone)
  // Locating has failed by now for lack of the permission. It is granted only after this message
  // is closed, so the tap on 定位失败 is what starts the second attempt.
  await phone.page.getByRole('button', { name: '取消', exact: true }).click()
  await phone.page.context().grantPermissions(inSuzhou.permissions)
  await phone.page.context().setGeolocation(inSuzhou.geolocation)
  await pause(phone)
  await button(phone, '定位失败').click()
  await phone.top.locator('.mini-map').getByText('苏州市').first().waitFor()
})

test('the marker on a map moves back if the address of its new position fails to load', async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  await openLockedMap(phone)
  await phone.top.locator('.mini-map').getByText('苏州市').first().waitFor()
  const marker = phone.top.locator('.mini-map .pin img')
  const box = (await marker.boundingBox())!
  // `drag` fixes x at 200, near the middle of the 390 px wide window; only the height has to be
  // taken from the marker.
  const move = () => drag(phone, 40, box.y + box.height / 2)
  // Fails exactly two lookups, one per round of the loop. After that the route no longer applies,
  // and the third move below gets a proper response.
  await phone.page.route('**/geocode/regeo*', (route) => route.fulfill({ json: { status: '0' } }), { times: 2 })
  // The second round shows that the marker can still be dragged after it has moved back.
  for (const _ of [1, 2]) {
    await move()
    await phone.page.getByRole('alertdialog').getByRole('button').click()
    await expect.poll(() => marker.boundingBox()).toEqual(box)
    await pause(phone)
  }
  const release = await holdRequests(phone, '**/geocode/regeo*')
  await move()
  // The lookup of the third move is still held, and a save must not go ahead with an address that
  // doesn't match the marker.
  await button(phone, '保存').click()
  await waitForMessage(phone, '地图正在定位中，请稍等。')
  release()
  await pause(phone)
  await expect.poll(() => marker.boundingBox()).toEqual(box)
  await button(phone, '保存').click()
  // Now the save gets as far as the check of the required fields, which shows that the map no
  // longer blocks it.
  await phone.top.getByText('必填项不能为空').first().waitFor()
})

test.each([
  ['the map above a form', 'delivery', '.mini-map'],
  ['a place field', 'meeting', '.b-map-pickup >> nth=1'],
])('after a failure, 定位 locates the phone again in %s that the user may not edit', async (_, form, place) => {
  const phone = await openPhone({ as: '李敏' })
  // Takes the place fields out of the list of editable fields, but keeps the rest:
  // `editable":"map_pickup1,name` becomes `editable":"name`. Only place fields at the start of the
  // list are matched.
  await phone.page.route(new RegExp(`${form}-create/info`), async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace(/(editable[\\":]+)(map_pickup\d,?)+/, '$1') })
  })
  await openShowcaseForm(phone, `${form}-create`)
  await phone.page.getByRole('button', { name: '取消', exact: true }).click()
  // Permission and position come after the failure on opening, so that success can only come from
  // the tap on 定位.
  await phone.page.context().grantPermissions(inSuzhou.permissions)
  await phone.page.context().setGeolocation(inSuzhou.geolocation)
  await pause(phone)
  const locateButton = phone.top.locator(place).getByRole('button', { name: '定位', exact: true })
  await locateButton.click()
  await phone.top.locator(place).getByText('苏州市').first().waitFor()
  // Once a place is found the button disappears, because the user may not change the field.
  await expect.poll(() => locateButton.count()).toBe(0)
})

test("a place that the form design sets can't be cleared", async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  await openShowcaseForm(phone, 'meeting-create')
  const rows = phone.top.locator('.b-map-pickup')
  // Waits for the button in the last row first. Otherwise the count of 0 below could merely mean
  // that the rows weren't drawn yet.
  await rows.last().getByRole('button', { name: '清空' }).waitFor()
  expect(await rows.first().getByRole('button', { name: '清空' }).count()).toBe(0)
})

test('places are left-aligned in a form with only place fields', async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  await openShowcaseForm(phone, 'meeting-create')
  const rows = phone.top.locator('.b-map-pickup')
  expect(
    await rows
      .first()
      .locator('.field-value')
      .evaluate((it) => getComputedStyle(it).textAlign),
  ).toBe('start')
})

test("a place selected in the search isn't replaced by the response to an earlier tap on the map", async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  await openShowcaseForm(phone, 'patrol-create')
  await button(phone, '在此打卡').waitFor()
  // Starts an address lookup that the test deliberately doesn't await, so its response can arrive
  // after the place from the search is selected.
  await phone.page.mouse.click(200, 300)
  await phone.top.getByPlaceholder('搜索').fill('公园')
  await phone.top.locator('.tips').getByRole('button').first().click()
  const chosen = await phone.top.locator('.confirm b').innerText()
  // Leaves the late response time to do harm; there is nothing to wait for if it is ignored as it
  // should be.
  await phone.page.waitForTimeout(800)
  expect(await phone.top.locator('.confirm b').innerText()).toBe(chosen)
})

test('a typed name of a place stays when the address loads late', async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  await openShowcaseForm(phone, 'patrol-create')
  await button(phone, '在此打卡').waitFor()
  // Held only after the first address has loaded, so that the hold affects just the lookup caused
  // by the drag.
  const release = await holdRequests(phone, '**/geocode/regeo*')
  await drag(phone, -120)
  await button(phone, '编辑地点').click()
  const [name, address] = [phone.top.getByLabel('地名'), phone.top.getByLabel('详细地址')]
  const before = await address.inputValue()
  await name.fill('东门岗亭')
  release()
  // The changed address proves that the late response was applied. Only then does it mean
  // something that the typed name is unchanged.
  await expect.poll(() => address.inputValue()).not.toBe(before)
  expect(await name.inputValue()).toBe('东门岗亭')
})

test('the selected route of the map above a form stays after a reload, and is saved with the form', async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  const list =
    '/kolt_rest/bizs/run_showcase/functions/delivery-list/excuter?acture=getFormDataList&pageSize=9&pageNum=1&systemid=velomirask'
  // The request is made inside the page, so it carries the login and the sandbox header of this
  // phone. It yields the id of the first delivery in the list.
  const id = await phone.page.evaluate(async (url) => (await (await fetch(url)).json()).data.aaData[0].id as string, list)
  await openShowcaseForm(phone, 'delivery-edit', id)
  const routeButtons = phone.top.locator('.routes').getByRole('button')
  await routeButtons.nth(1).click()
  const destination = await phone.top.locator('.toggle > span').innerText()
  // The input is stored some time after the tap. A reload before that would lose the choice of the
  // second route.
  await expect.poll(() => readSavedInput(phone)).toContain(destination)
  await phone.page.reload()
  await expect.poll(() => routeButtons.nth(1).getAttribute('aria-pressed')).toBe('true')
  await button(phone, '保存').click()
  await phone.page.getByText('数据保存成功').first().waitFor()
  // Opens the saved record for reading, so the route shown here comes from the server and not from
  // the input stored on the phone.
  await openShowcaseForm(phone, 'delivery-show', id)
  await phone.top.getByRole('button', { name: `路线信息 ${destination}` }).click()
  await phone.top.locator('.steps').getByText('起点').waitFor()
  // The map service has no name for the last lane.
  await phone.top.locator('.steps').getByText('未知道路').first().waitFor()
  // While the routes are planned again, the saved one keeps the fields below in their position.
  const release = await holdRequests(phone, '**/direction/driving*')
  await openShowcaseForm(phone, 'delivery-edit', id)
  const driver = phone.top.locator('.form-row', { hasText: '司机' })
  await driver.waitFor()
  // Measured while the planning is held, and compared after the routes have arrived: the field
  // must not jump when they replace the saved one.
  const box = await driver.boundingBox()
  release()
  await expect.poll(() => routeButtons.nth(1).getAttribute('aria-pressed')).toBe('true')
  expect(await driver.boundingBox()).toEqual(box)

  // A save before the other routes are planned again drops the route to a deleted stop.
  await holdRequests(phone, '**/direction/driving*')
  await phone.top.getByRole('row', { name: destination }).getByRole('checkbox').click()
  await phone.top.getByText('删除', { exact: true }).click()
  await phone.top.getByText('确认', { exact: true }).click()
  // The planning is still held at this point, so the save can't rely on new routes. Requests
  // without a body have no post data, hence the `?? false`.
  const sent = phone.page.waitForRequest((request) => request.postData()?.includes('dataUpdateFunctionSaveFormData') ?? false)
  await button(phone, '保存').click()
  // The body is URL-encoded, so quotes can be matched only after decoding. The lookahead demands
  // that no `guide` follows the place field.
  expect(decodeURIComponent((await sent).postData()!)).toMatch(/"map_pickup1"(?!.*guide)/)
})

test('a save scrolls to an empty required field without hiding it behind the pinned map', async () => {
  // The window is lower than usual, which leaves less room below the pinned map and makes the form
  // scroll.
  const phone = await openPhone({ as: '李敏', ...inSuzhou, viewport: { width: 390, height: 640 } })
  await openRecord(phone, 'showcase', 'delivery-edit')
  const { top } = phone
  await top.locator('.toggle').click()
  const time = top.locator('.form-row', { hasText: '出发时间' })
  await time.getByRole('button', { name: '清空' }).click()
  // Moves away from the emptied field, so that the save has to scroll back to it.
  await top.getByText('添加', { exact: true }).scrollIntoViewIfNeeded()
  await button(phone, '保存').click()
  await time.getByText('必填项不能为空').waitFor()
  const readEdge = (element: Locator, side: 'top' | 'bottom') => element.evaluate((it, at) => it.getBoundingClientRect()[at], side)
  const map = await readEdge(top.locator('.pinned-map'), 'bottom')
  // Both edges are relative to the window. The scrolling may take a while, so the field's position
  // is polled until its top lies below the map.
  await expect.poll(() => readEdge(time, 'top')).toBeGreaterThan(map)
})

test('deleting the last stop deletes the route', async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  await openRecord(phone, 'showcase', 'delivery-edit')
  const { top } = phone
  await top.locator('.toggle').waitFor()
  // The checkbox in the table head selects all stops at once.
  await top.locator('thead').getByRole('checkbox').click()
  await top.getByText('删除', { exact: true }).click()
  await top.getByText('确认', { exact: true }).click()
  // The route must be gone before the save, or the request below could still contain it.
  await expect.poll(() => top.locator('.toggle').count()).toBe(0)
  const sent = phone.page.waitForRequest((request) => request.postData()?.includes('dataUpdateFunctionSaveFormData') ?? false)
  await button(phone, '保存').click()
  expect(decodeURIComponent((await sent).postData()!)).not.toContain('guide')
})

test('a map panel expands after a drag of 50 px, and collapses only if its list is at the top', async () => {
  const phone = await openPhone({ path: '#kit/drag-panel' })
  const panel = phone.top.locator('.drag-panel')
  await panel.getByText('维修厂 1', { exact: true }).waitFor()
  const readHeight = () => panel.evaluate((element) => element.clientHeight)
  // Measured while the panel is collapsed to 220 px, so `y + 110` is its middle. Later drags start
  // at this same point, even when the panel is expanded.
  const { y } = (await panel.boundingBox())!
  // Playwright's own touchscreen can only tap, so a drag has to be sent as raw touch events
  // through the browser's protocol.
  const devTools = await phone.page.context().newCDPSession(phone.page)
  // `touchEnd` needs an empty list of points, because no finger is left on the screen.
  const touch = (type: string, at?: number) =>
    devTools.send('Input.dispatchTouchEvent', { type, touchPoints: at === undefined ? [] : [{ x: 200, y: at }] } as never)
  const drag = async (distance: number) => {
    await touch('touchStart', y + 110)
    // Moves in eight equal parts: for a distance of -50 these are -6.25, -12.5 and so on, up to
    // exactly -50. The last step decides whether the limit is reached.
    for (let step = 1; step <= 8; step++) await touch('touchMove', y + 110 + (distance * step) / 8)
    await touch('touchEnd')
  }
  await drag(-49)
  await expect.poll(readHeight).toBe(220)
  await drag(-50)
  await expect.poll(readHeight).toBe(480)
  // With a scrolled list, the same downward drag belongs to the list and must leave the panel
  // expanded.
  await panel.locator('.scroller').evaluate((element) => (element.scrollTop = 300))
  await drag(60)
  // A poll would succeed at once, as the height is already 480. The fixed wait gives a wrong
  // collapse time to show.
  await phone.page.waitForTimeout(400)
  expect(await readHeight()).toBe(480)
  await panel.locator('.scroller').evaluate((element) => (element.scrollTop = 0))
  await drag(60)
  await expect.poll(readHeight).toBe(220)
})

test('a search for a place sends one request', async () => {
  const phone = await openPhone({ as: '李敏' })
  const requestedUrls: string[] = []
  phone.page.on('request', (request) => request.url().includes('/place/text') && requestedUrls.push(request.url()))
  await phone.open('/pages/enterprise/map-pickup-search/index')
  await phone.top.getByPlaceholder('请输入搜索内容').fill('苏州')
  await button(phone, '搜索').click()
  // The text marks the end of the results, so by now the list has decided whether it needs another
  // page.
  await phone.top.getByText('实在没有了').waitFor()
  expect(requestedUrls).toHaveLength(1)
})

test("a map opens before the phone is located, and late responses don't replace the place that the user has selected", async () => {
  const phone = await openPhone({ as: '李敏', ...inSuzhou })
  const { top, page } = phone
  await openModelAndWait(phone, '废油回收', '废油回收')
  await phone.open('/pages/waste-oil/others/equipment-bind/index', { qrCodeId: 'qr-new' })
  // Both holds are in place before the map opens. Releasing them one by one makes the map's key
  // arrive first and the phone's address last.
  const [releaseKey, releaseLocation] = [await holdRequests(phone, /getMapInstance/), await holdRequests(phone, /geocode\/regeo/)]
  await top.getByText('油桶地址', { exact: true }).click()
  await top.getByText('正在定位...').waitFor()
  // As long as there is no place, there is nothing to confirm.
  expect(await button(phone, '确定').isEnabled()).toBe(false)

  const search = top.getByPlaceholder('搜索')
  await search.fill('公园')
  releaseKey()
  const tip = top.locator('.tips').getByRole('button').first()
  await tip.waitFor()
  // The wait is created before the release, because the response could otherwise pass unnoticed.
  const address = page.waitForResponse(/geocode\/regeo/)
  releaseLocation()
  await address
  await page.goBack()
  await drag(phone, -120)
  const selectedAddress = top.locator('.confirm b')
  await selectedAddress.getByText('苏州').waitFor()

  // Matches only searches with an `offset` parameter, so other requests to the same path go
  // through while the results are held.
  const release = await holdRequests(phone, /place\/text.*offset/)
  await search.click()
  await page.keyboard.press('Enter')
  await top.getByText('加载中...').waitFor()
  await search.click()
  // The user picks a suggestion while the results of the full search are still loading.
  await tip.click()
  // The second element stays a promise: the wait begins before the release below and is awaited
  // after it.
  const [chosen, results] = [await selectedAddress.innerText(), page.waitForResponse(/place\/text.*offset/)]
  release()
  await results
  // Results that arrive after the choice must not open their panel over the map.
  expect(await top.locator('.drag-panel').count()).toBe(0)
  await button(phone, '确定').click()
  await top.locator('.d-form-item', { hasText: '油桶地址' }).getByText(/苏州/).waitFor()
  expect(chosen).toContain('公园')
})
